/*
 * Keeps the record of the current message in the state map and the backlog, apart from the objects
 * that show it. StoreMessage begins a record and, as a rule, a backlog entry; StoreMessageText
 * lengthens both. The stands' records follow the rows that a message names, and the voice's
 * characters are gathered here as well. Since StoreMessage clears the balloon mark,
 * MarkMessageInBalloon has to come after it.
 */
#include "adv/scene/message/MessageRecord.h"

#include "adv/scene/stand/Expression.h"
#include "adv/scene/stand/StandRecord.h"
#include "engine/platform/file/MapData.h"
#include "state/Backlog.h"
#include "state/DataTables.h"
#include "state/PersistentTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/text/TextCode.h"

#include <algorithm>
#include <functional>
#include <utility>

namespace
{

constexpr const char* kInBalloon = "フキダシのメッセージか";

JumpPoint GetPlaceInStory()
{
    return {g_stateMap.GetInt(key::QuickJumpId), g_stateMap.GetInt(key::QuickJumpCounter)};
}

// Stands lie two levels down, by plane and then by position. The visitor gets the record itself
// and may change it, but cannot end the walk early.
void ForEachStandMap(const std::function<void(CMapData& stand)>& visit)
{
    for (auto& [plane, stands] : g_stateMap.m_mapChild[key::Stands].m_mapChild)
        for (auto& [position, stand] : stands.m_mapChild)
            visit(stand);
}

// Those of the row's character.
void TurnStands(int row)
{
    const int character = GetRowCharacter(row);
    ForEachStandMap([&](CMapData& stand) {
        const int standing = stand.GetInt(key::Number, -1);
        // A row without a character turns nobody, and stands already in that row are not recorded
        // again.
        if (character >= 0 && standing != row && GetRowCharacter(standing) == character)
            RecordStandRow(stand, row);
    });
}

} // namespace

void StoreMessage(int character, int row, const std::string& name, const std::string& text)
{
    g_stateMap.m_mapInt[key::Character] = character;
    g_stateMap.m_mapInt[key::Expression] = row;
    g_stateMap.m_mapString[key::Name] = name;
    g_stateMap.m_mapString[key::Message] = text;
    g_stateMap.m_mapInt.erase(kInBalloon);

    if (FindTextCode(text, 'b') == std::string::npos)
    {
        // The name becomes part of the entry's text: with the prefix [ and the suffix ], Mia
        // saying Hello is stored as [Mia]@nHello. Without a name neither the brackets nor the code
        // are added.
        const std::string speaker =
            name.empty() ? "" : g_systemData.backlogNamePrefix + name + g_systemData.backlogNameSuffix + "@n";
        AddBacklogEntry(character, g_stateMap.GetInt(key::FaceHidden) ? -1 : row, GetPlaceInStory(), speaker + text);
    }

    const VoiceCharacterRow* const speaker = g_gameTables.voiceCharacters.Find(character);
    if (speaker && speaker->name == name)
        g_persistentTables.nameKnown.Set(character, 1);
}

void MarkMessageInBalloon()
{
    g_stateMap.m_mapInt[kInBalloon] = 1;
}

bool IsMessageInBalloon()
{
    // The end of a message erases its text but not the mark, so the mark counts only while there
    // is a text.
    return g_stateMap.GetInt(kInBalloon) && !g_stateMap.GetString(key::Message).empty();
}

void StoreMessageText(const std::string& text)
{
    g_stateMap.m_mapString[key::Message] += text;
    StoreBacklogText(text);
}

void StoreBacklogText(const std::string& text)
{
    if (!g_backlog.empty())
        g_backlog.back().SetText(g_backlog.back().text + text);
    StoreBacklogPlace();
}

void StoreBacklogPlace()
{
    // While input is disabled, the entry keeps the place it had before.
    if (g_stateMap.GetInt(key::InputDisabled) || g_backlog.empty())
        return;
    const JumpPoint place = GetPlaceInStory();
    g_backlog.back().jumpId = place.id;
    g_backlog.back().jumpCounter = place.counter;
}

void SetVoiceCharacters(const std::string& text, int row)
{
    // A text without a voice leaves everything as it is, and the characters meant for the next
    // voice go on waiting.
    if (FindTextCode(text, 'v') == std::string::npos && FindTextCode(text, 'V') == std::string::npos)
        return;
    std::vector<std::uint8_t> characters;
    if (const int character = GetRowCharacter(row); character >= 0)
        characters.push_back(static_cast<std::uint8_t>(character));
    const std::vector<std::uint8_t> others = std::exchange(g_stateMap.m_mapBinary[key::NextVoiceCharacters], {});
    characters.insert(characters.end(), others.begin(), others.end());
    g_stateMap.m_mapBinary[key::VoiceCharacters] = characters;
    g_stateMap.m_mapBinary.erase(key::NextVoiceCharacters);
}

// As ShowMessage does, and then each code in the text.
void ApplyExpressionToStandMaps(const std::string& text, int row, bool isAppended)
{
    const bool hasWindow = g_stateMap.m_mapInt.contains(key::WindowType);
    if (hasWindow && !isAppended)
        TurnStands(row);
    const bool hasFace = hasWindow && g_systemData.face.x >= 0;
    // Each named expression is looked up from the face reached so far, so a second code builds on
    // the first. Without a face each lookup starts from row 0.
    int face = hasFace ? std::max(row, 0) : 0;
    for (std::size_t code = FindTextCode(text, 'h'); code != std::string::npos; code = FindTextCode(text, 'h', code))
    {
        const int named = FindExpression(face, ReadTextName(text, code));
        TurnStands(named);
        if (hasFace && named >= 0)
            face = named;
    }
}

int FindStandingRow(int character)
{
    // -2 means not found yet, because -1 is what a stand without a number yields. The first match
    // stays, though the walk goes on.
    int row = -2;
    ForEachStandMap([&](CMapData& stand) {
        const int standing = stand.GetInt(key::Number, -1);
        if (row == -2 && GetRowCharacter(standing) == character)
            row = standing;
    });
    return row;
}
