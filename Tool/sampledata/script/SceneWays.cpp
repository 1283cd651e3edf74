/*
 * Builds a graph of the scenes of all scripts and searches it for places where the game would
 * hang. AddScript records which lines each scene covers; AddWay and AddFunctionCall then use those
 * ranges to find the scene a call stands in, so all scripts have to be added before the first
 * call. When the graph is complete, CheckRounds looks for closed rounds of jumps, and CheckReturns
 * for scenes that end with nobody waiting for them. Both throw at the first fault.
 */
#include "sampledata/script/SceneWays.h"

#include "sampledata/script/ScriptEnds.h"

#include <algorithm>

namespace sampledata
{
namespace
{

int GetLastLine(const ScriptLine& line)
{
    return line.block.empty() ? line.number : GetLastLine(line.block.back());
}

} // namespace

void SceneWays::AddScript(const CompiledScript& script)
{
    // The opening keeps the empty range 0 to -1, so no call is matched to it by line; GetPlace
    // falls back to it instead. Its onlyJump and endWithoutCaller stay 0, so neither check reports
    // it.
    if (script.hasOpening)
        m_scenes[{script.name, 0}] = {.name = script.name};
    for (const CompiledScript::Marker& marker : script.markers)
    {
        const std::string name = marker.name.empty() ? "marker " + std::to_string(marker.number) + " of " + script.name
                                                     : script.name + '.' + marker.name;
        m_scenes[{script.name, marker.number}] = {
            name,
            marker.line.file,
            marker.line.number,
            GetLastLine(marker.line),
            FindOnlyJump(script, marker),
            FindEndWithoutCaller(script, marker),
        };
    }
}

// What stands outside of all markers is marker 0.
SceneWays::Place SceneWays::GetPlace(const ScriptCall& call) const
{
    // A function is kept apart for each script that uses it, with marker -1. AddFunctionCall
    // builds the same key, which lets Follow go from the call to the ways inside the function.
    if (call.caller)
        return {{call.script}, call.caller};
    for (const auto& [scene, lines] : m_scenes)
        if (scene.script == call.script && call.line.number >= lines.first && call.line.number <= lines.last)
            return {scene};
    return {{call.script, 0}};
}

void SceneWays::AddWay(const ScriptCall& call, const std::string& script, std::optional<int> marker, bool isJump)
{
    // A marker that is not known becomes -1, which AddScenes takes as any marker of the script.
    m_ways.emplace(GetPlace(call), Way{{{script, marker.value_or(-1)}}, isJump, call.line.number});
}

void SceneWays::AddFunctionCall(const ScriptCall& call)
{
    // isJump stays true, so that CheckReturns does not take this for a call of a scene. The line
    // stays 0 and never equals an onlyJump that counts.
    m_ways.emplace(GetPlace(call), Way{{{call.script}, call.function}});
}

void SceneWays::AddScenes(const Scene& meant, std::vector<Place>& places) const
{
    for (const auto& [scene, lines] : m_scenes)
        if ((meant.script.empty() || meant.script == scene.script) &&
            (meant.marker < 0 || meant.marker == scene.marker))
            places.push_back({scene});
}

// Where the scene leads when it does nothing else.
std::optional<SceneWays::Scene> SceneWays::GetNextOnRound(const Scene& scene) const
{
    const auto lines = m_scenes.find(scene);
    if (lines == m_scenes.end() || lines->second.onlyJump == 0)
        return {};
    const auto [first, last] = m_ways.equal_range({scene});
    // A scene may have several ways; the one on the line of its only jump is the one meant.
    const auto way =
        std::find_if(first, last, [&](const auto& each) { return each.second.line == lines->second.onlyJump; });
    return way == last ? std::nullopt : std::optional(way->second.to.scene);
}

void SceneWays::CheckRounds() const
{
    for (const auto& [start, lines] : m_scenes)
    {
        std::string names = lines.name;
        // Stops the walk in a round that does not contain the start. With A to B, B to C and C to
        // B, the walk from A ends at the second B without a fault; the walk from B comes back to B
        // and throws.
        std::set<Scene> seen;
        for (std::optional<Scene> scene = GetNextOnRound(start); scene && seen.insert(*scene).second;
             scene = GetNextOnRound(*scene))
        {
            if (const auto next = m_scenes.find(*scene); next != m_scenes.end())
                names += ", " + next->second.name;
            if (*scene == start)
                throw ScriptError(lines.file + ':' + std::to_string(lines.onlyJump) +
                                  ": the game never gets out of these jumps: " + names +
                                  ". One of them has to lead elsewhere");
        }
    }
}

// Places that jumps lead to, from those that are given.
template <class IsMeant>
std::set<SceneWays::Place> SceneWays::Follow(std::vector<Place> open, IsMeant isMeant) const
{
    std::set<Place> seen;
    while (!open.empty())
    {
        const Place place = open.back();
        open.pop_back();
        if (!seen.insert(place).second)
            continue;
        const auto [first, last] = m_ways.equal_range(place);
        for (auto way = first; way != last; ++way)
        {
            // A function is entered whatever isMeant says, since a jump inside it leaves the
            // calling scene too. Calls of scenes are passed over, because they come back.
            if (way->second.to.function)
                open.push_back(way->second.to);
            else if (way->second.isJump && isMeant(place.scene, way->second.to.scene))
                AddScenes(way->second.to.scene, open);
        }
    }
    return seen;
}

void SceneWays::CheckReturns(const std::vector<SceneStart>& starts) const
{
    std::vector<Place> title;
    std::vector<Place> called;
    std::set<std::string> titleScripts;
    for (const SceneStart& start : starts)
    {
        AddScenes({start.script, start.marker.value_or(-1)}, start.isTitle ? title : called);
        if (start.isTitle)
            titleScripts.insert(start.script);
    }
    // Scenes that are called from anywhere count as awaited, together with those the game begins
    // by itself outside of the title.
    for (const auto& [from, way] : m_ways)
        if (!way.isJump)
            AddScenes(way.to.scene, called);

    // The title is reached from everywhere, and then nobody waits any longer.
    const std::set<Place> awaited = Follow(called, [&](const Scene& from, const Scene& to) {
        return from.script == to.script || !titleScripts.contains(to.script);
    });
    // A jump whose target is not fully known is not followed here, but it may be in the search
    // above. So it can excuse a scene and never accuses one.
    const std::set<Place> reached =
        Follow(title, [](const Scene&, const Scene& to) { return !to.script.empty() && to.marker >= 0; });
    for (const Place& place : reached)
    {
        const auto lines = place.function ? m_scenes.end() : m_scenes.find(place.scene);
        if (lines != m_scenes.end() && lines->second.endWithoutCaller > 0 && !awaited.contains(place))
            throw ScriptError(lines->second.file + ':' + std::to_string(lines->second.endWithoutCaller) +
                              ": the scene stands still behind this line. Jumps or a walk lead to " +
                              lines->second.name +
                              " from the title, and nothing calls it, so neither Return nor `end` leads on; a Jump "
                              "does, behind Return or in place of `end`");
    }
}

} // namespace sampledata
