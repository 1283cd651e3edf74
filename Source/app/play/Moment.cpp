#include "app/play/Moment.h"

#include "adv/balloon/BalloonRecord.h"
#include "app/play/PlayWords.h"
#include "dressup/costume/CostumeManager.h"
#include "engine/platform/file/File.h"
#include "game/SceneState.h"
#include "game/save/SaveParts.h"
#include "host/Text.h"
#include "state/Backlog.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <set>
#include <string_view>
#include <type_traits>
#include <utility>

namespace
{

// What tells where the player is, and what he sees and hears there.
const std::string kSeenWords[] = {"wait",  "script",   "line",      "menu",       "battle",    "place",
                                  "area",  "revealed", "chests",    "gauges",     "objective", "money",
                                  "roles", "foes",     "hp leader", "hp partner", "hp foe"};

// The script's texts, and how many at their end are its work buffers. Which of them comes next is in no save.
constexpr const char* kScriptTexts = "文字列変数";
constexpr int kWorkBuffers = 4;

// So many bytes of a part count. Behind them stand the figures, who never keep still.
constexpr std::pair<const char*, std::size_t> kRestingParts[] = {{"battle", 28}, {"field", 0}};

// They say how the moment was reached, and how long it has lasted.
const std::set<std::string_view> kPassingKeys = {
    key::WaitKind, key::WaitId, key::WaitFrames, key::WaitReturnState, key::VoiceWaitPosition, key::BgmWaitPosition,
    key::SeWaitId, key::LoopVoiceWaitId, key::QuickJumpId, key::QuickJumpCounter, key::AtHistoryPoint,
    key::FieldUnits, // they never keep still
    // The rules of the last choice stay behind it. What can be chosen stands elsewhere.
    key::ChoiceCancelable, key::DefaultChoice, key::ChoiceTimeLimit, key::ChoiceAutosave, key::ChoiceBank,
    key::ChoiceButtonName, key::IsBalloonChoice, key::ChoicesDisabled,
    "レジスタ", // what the last command answered
};

// The camera of a battle glides, and rests two pixels beside its goal, on either side. Balloons are placed by it.
constexpr int kRest = 4;
const std::set<std::string_view> kGlidingKeys = {key::ZoomX, key::ZoomY, key::ScrollX, key::ScrollY,
                                                 key::FilterParameter1};
const std::set<std::string_view> kBalloonPlaces = {balloonKey::X, balloonKey::Y, balloonKey::OffsetX,
                                                   balloonKey::OffsetY};

// What chance has not decided yet on the way ahead: the next hunt, and when the enemies of a fight arrive. On a walk
// the gauges change places.
constexpr const char* kHuntKeys[] = {"討伐クエストの内容", "討伐クエストのマップ"};
constexpr const char* kArrivalWords[] = {"foes", "hp foe", "gauges"};

bool IsGliding(std::string_view name, const std::string& path)
{
    return kGlidingKeys.contains(name) ||
           (path.starts_with(host::ToUtf8(key::Balloons)) && kBalloonPlaces.contains(name));
}

bool IsSame(bool isGliding, std::int32_t found, std::int32_t expected)
{
    return std::abs(std::int64_t{found} - expected) <= (isGliding ? kRest : 0);
}

template <class T>
bool IsSame(bool, const T& found, const T& expected)
{
    return found == expected;
}

// A balloon goes along with its figure, who never keeps still: where it is beside her.
void PlaceBesideFigure(CMapData& balloon)
{
    const int figure = balloon.GetInt(balloonKey::FollowCharId, -1);
    if (figure < 0)
        return;
    const Point place = GetFieldUnitScreenPos(figure);
    balloon.m_mapInt[balloonKey::X] -= place.x;
    balloon.m_mapInt[balloonKey::Y] -= place.y;
}

std::string ToText(std::int32_t value)
{
    return std::to_string(value);
}

std::string ToText(const std::string& value)
{
    return "\"" + host::ToUtf8(value) + "\"";
}

std::string ToText(const std::vector<std::uint8_t>& value)
{
    return std::to_string(value.size()) + " bytes";
}

template <class T>
std::string GetFirstDifference(const std::vector<T>& found, const std::vector<T>& expected)
{
    const auto at = std::ranges::mismatch(found, expected).in1 - found.begin();
    return " (from " + std::to_string(at) + " on)";
}

std::string GetFirstDifference(std::int32_t, std::int32_t)
{
    return "";
}

std::string GetFirstDifference(const std::string&, const std::string&)
{
    return "";
}

// A value that is missing and this one mean the same.
template <class T>
T GetMissing(std::string_view name)
{
    if constexpr (std::is_same_v<T, std::int32_t>)
        return name == key::EyeNumber || name == key::MouthNumber ? -1 : 0;
    else
        return {};
}

template <class T>
void Compare(const NameMap<T>& found, const NameMap<T>& expected, const std::string& path,
             std::vector<std::string>& lines)
{
    std::set<std::string> names;
    for (const auto* map : {&found, &expected})
        for (const auto& [name, value] : *map)
            names.insert(name);
    for (const std::string& name : names)
    {
        const auto get = [&](const NameMap<T>& map) {
            return map.contains(name) ? map.find(name)->second : GetMissing<T>(name);
        };
        if ((path.empty() && kPassingKeys.contains(name)) || IsSame(IsGliding(name, path), get(found), get(expected)))
            continue;
        lines.push_back(path + host::ToUtf8(name) + " is " + ToText(get(found)) + ", not " + ToText(get(expected)) +
                        GetFirstDifference(get(found), get(expected)));
    }
}

void Compare(const CMapData& found, const CMapData& expected, const std::string& path, std::vector<std::string>& lines)
{
    if (!path.starts_with(host::ToUtf8(key::CallObjects)))
    {
        Compare(found.m_mapInt, expected.m_mapInt, path, lines);
        Compare(found.m_mapString, expected.m_mapString, path, lines);
        Compare(found.m_mapBinary, expected.m_mapBinary, path, lines);
    }
    std::set<std::string> names;
    for (const CMapData* map : {&found, &expected})
        for (const auto& [name, child] : map->m_mapChild)
            names.insert(name);
    const CMapData nothing;
    for (const std::string& name : names)
    {
        const CMapData* const child = found.FindChild(name);
        const CMapData* const expectedChild = expected.FindChild(name);
        if (path.empty() && kPassingKeys.contains(name))
            continue;
        if ((name == key::Objects || name == key::Flags) && expected.FindChild(key::CallObjects))
            continue; // scripts beside the story move them and count in every frame
        Compare(child ? *child : nothing, expectedChild ? *expectedChild : nothing, path + host::ToUtf8(name) + "/",
                lines);
    }
}

void ForgetWorkBuffers(CMapData& script)
{
    if (CMapData* const texts = script.FindChild(kScriptTexts))
        for (int n = 0, end = static_cast<int>(texts->m_mapString.size()); n < kWorkBuffers; ++n)
            texts->m_mapString.erase(std::to_string(end - 1 - n));
}

} // namespace

std::shared_ptr<const Moment> Moment::Take(const Moment* former)
{
    CollectParts(g_slotParts);
    StoreStory();
    auto moment = std::make_shared<Moment>();
    moment->scene = g_stateMap;
    ForgetWorkBuffers(moment->scene);
    if (CMapData* const calls = moment->scene.FindChild(key::ScriptCall))
        for (auto& [number, caller] : calls->m_mapChild)
            ForgetWorkBuffers(caller);
    if (CMapData* const balloons = moment->scene.FindChild(key::Balloons))
        for (auto& [name, balloon] : balloons->m_mapChild)
            PlaceBesideFigure(balloon);
    const auto add = [&](const std::string& name, const auto& write) {
        std::vector<std::uint8_t> bytes;
        CFile file(bytes);
        write(file);
        const auto resting = std::ranges::find(kRestingParts, name, &std::pair<const char*, std::size_t>::first);
        if (resting != std::end(kRestingParts))
            bytes.resize(std::min(bytes.size(), resting->second));
        const Part* const same = former && former->parts.contains(name) ? &former->parts.find(name)->second : nullptr;
        moment->parts[name] =
            same && **same == bytes ? *same : std::make_shared<const std::vector<std::uint8_t>>(std::move(bytes));
    };
    for (const SavePart& part : g_slotParts)
        add(part.name, part.write);
    add("backlog", [](CFile& file) {
        for (const BACKLOGRECORD& line : g_backlog)
            file.Write(line.text, static_cast<std::uint32_t>(std::strlen(line.text) + 1));
    });
    for (const std::string& word : kSeenWords)
    {
        const std::size_t space = std::min(word.find(' '), word.size());
        moment->seen[word] = ReadPlayWord(word.substr(0, space), word.substr(std::min(space + 1, word.size())));
    }
    return moment;
}

Moment Moment::WithoutChance() const
{
    Moment moment = *this;
    for (const char* const name : kHuntKeys)
    {
        moment.scene.m_mapInt.erase(name);
        moment.scene.m_mapString.erase(name);
    }
    if (seen.at("wait") != "Stopped") // neither a fight nor a walk has begun
        return moment;
    for (const char* const word : kArrivalWords)
        moment.seen[word].clear();
    for (const auto& name : {key::ZoomX, key::ZoomY, key::FilterType}) // the camera looks for them, too
        moment.scene.m_mapInt.erase(name);
    for (auto& [number, plane] : moment.scene.m_mapChild[key::Planes].m_mapChild)
        plane.m_mapInt.erase(key::ScrollY);
    return moment;
}

std::vector<std::string> ListDifferences(const Moment& found, const Moment& expected)
{
    std::vector<std::string> lines;
    for (const auto& [word, value] : expected.seen)
        if (found.seen.at(word) != value)
            lines.push_back(word + " is " + found.seen.at(word) + ", not " + value);
    for (const auto& [name, part] : expected.parts)
        if (*found.parts.at(name) != *part)
            lines.push_back("the part " + name + " is another" + GetFirstDifference(*found.parts.at(name), *part));
    Compare(found.scene, expected.scene, "", lines);
    return lines;
}
