/*
 * Keeps a speaker's look the same in three places: the stands on the stage, their saved records
 * and the face in the message window. A row leads to its character, and FindStands to that
 * character's stands on every plane; ChangeRow and SetOverride then change each stand together
 * with its record. The face is not changed in place but deleted and made anew by ShowFace.
 */
#include "adv/scene/stand/Expression.h"

#include "adv/scene/PlaneObjects.h"
#include "adv/scene/Scene.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/message/MessageWindow.h"
#include "adv/scene/stand/Face.h"
#include "adv/scene/stand/Stand.h"
#include "adv/scene/stand/StandRecord.h"
#include "engine/platform/file/MapData.h"
#include "state/DataTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"
#include "ui/Transition.h"
#include "ui/Units.h"
#include "ui/text/TextKind.h"

#include <vector>

namespace
{

constexpr int kCrossFadeTime = 20;

struct StandPlace
{
    int plane;
    int position;
    CStand* stand;

    // One that is on its way to an exit has none any more, and must not get one.
    CMapData* FindRecord() const { return HasStand(plane, position) ? &GetStandMap(plane, position) : nullptr; }
};

// Those of the row's character, on all planes.
std::vector<StandPlace> FindStands(int row)
{
    // Gathered in a list first, so that callers can replace stands without walking these maps at
    // the same time. The test for a negative character keeps an unknown row from matching stands
    // whose own row is unknown.
    std::vector<StandPlace> places;
    const int character = GetRowCharacter(row);
    for (const auto& [plane, objects] : g_planeObjects)
        for (const auto& [position, stand] : objects.stands)
            if (stand && character >= 0 && stand->GetCharacter() == character)
                places.push_back({plane, position, stand.Get()});
    return places;
}

void ChangeRow(const StandPlace& place, int row, bool isAtOnce)
{
    // At once means a new stand in the same place, so place.stand must not be used after this.
    // Otherwise the existing stand dissolves into the row.
    if (isAtOnce)
        PlaceStand(place.plane, place.position, {.row = row});
    else
        place.stand->Setup(row, ScaleEffectDuration(HundredthsToFrames(kCrossFadeTime)));
    if (CMapData* const record = place.FindRecord())
        RecordStandRow(*record, row);
}

void SetOverride(int CStand::*member, key::Key name, int value)
{
    // The speaker is the row last stored under this key. Without one, -1 is entered, which finds
    // no stands.
    const int row = g_stateMap.m_mapInt.try_emplace(key::Expression, -1).first->second;
    for (const StandPlace& place : FindStands(row))
    {
        place.stand->*member = value;
        if (CMapData* const record = place.FindRecord())
            record->m_mapInt[name] = value;
    }
}

} // namespace

int GetRowCharacter(int row)
{
    const CharacterRow* const found = g_gameTables.characters.Find(row);
    return found ? found->character : -1;
}

int FindExpression(int row, std::string_view name)
{
    const DataTable<CharacterRow>& rows = g_gameTables.characters;
    // This relies on a character's rows being adjacent: from row 12 of a character with rows 10 to
    // 14, the search starts at 10.
    while (rows.Find(row - 1) && GetRowCharacter(row - 1) == GetRowCharacter(row))
        --row;
    for (; const CharacterRow* const candidate = rows.Find(row); ++row)
        if (candidate->expression == name)
            return row;
    return -1;
}

bool IsOnStage(int row)
{
    return !FindStands(row).empty();
}

void ShowFace(int row)
{
    // The old face goes even if no new one can follow.
    DeleteFace();
    if (g_messageWindow && g_systemData.face.x >= 0)
        g_currentFace =
            RegisterObject(std::make_unique<CFace>(row, Point{g_messageWindow->GetX(), g_messageWindow->GetY()}));
}

void ShowFaceForStand(int row, std::uint32_t kind)
{
    if (row < 0 || g_currentFace)
        return;
    for (const StandPlace& place : FindStands(row))
    {
        if (place.stand->GetRow() == row)
            continue;
        // The stand's row is taken over for the face, and the stand stays as it is. With several
        // stands the last one that differs decides.
        if (kind == TextKind::Complete)
        {
            row = place.stand->GetRow();
            continue;
        }
        if (g_activeTransition)
            g_activeTransition->Release();
        ChangeRow(place, row, IsSceneHidden());
    }
    ShowFace(row);
}

void ChangeExpression(std::string_view name, bool withStands)
{
    // The face's id is its row, which tells whose expressions to search. Without a face the search
    // begins from row 0.
    const int row = FindExpression(g_currentFace ? g_currentFace->m_nId : 0, name);
    if (row < 0)
        return;
    if (withStands)
        for (const StandPlace& place : FindStands(row))
            if (place.stand->GetRow() != row)
                ChangeRow(place, row, false);
    ShowFace(row);
}

void SetSpeakerEyes(int frame)
{
    SetOverride(&CStand::m_nEyeOverride, key::EyeNumber, frame);
}

void SetSpeakerMouth(int layer)
{
    SetOverride(&CStand::m_nMouthOverride, key::MouthNumber, layer);
}
