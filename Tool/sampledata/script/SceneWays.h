#pragma once

#include "sampledata/script/ScriptCode.h"

namespace sampledata
{

// A scene that the game begins by itself.
struct SceneStart
{
    std::string script;
    std::optional<int> marker; // the game may choose one
    std::string place;         // that names it
    bool isTitle = false;
};

// The jumps and calls between the scenes of all scripts. They show what no scene can know of itself: that the player
// never gets out of a round of jumps, or that nobody waits for a Return().
class SceneWays
{
public:
    void AddScript(const CompiledScript& script);

    // When all scripts are there: a call that leads to a scene. What the source does not tell is left empty. A jump
    // does not come back; whatever else begins a scene waits for its Return().
    void AddWay(const ScriptCall& call, const std::string& script, std::optional<int> marker, bool isJump);
    void AddFunctionCall(const ScriptCall& call);

    // Throws ScriptError.
    void CheckRounds() const;
    void CheckReturns(const std::vector<SceneStart>& starts) const;

private:
    // A marker of some script. Without one of them it is any.
    struct Scene
    {
        std::string script;
        int marker = -1;

        auto operator<=>(const Scene&) const = default;
    };

    struct Lines
    {
        std::string name; // for messages
        std::string file = {};
        int first = 0;
        int last = -1;
        int onlyJump = 0;         // FindOnlyJump
        int endWithoutCaller = 0; // FindEndWithoutCaller
    };

    // A scene, or a function as one script has it.
    struct Place
    {
        Scene scene;
        const ScriptFunction* function = nullptr;

        auto operator<=>(const Place&) const = default;
    };

    struct Way
    {
        Place to;
        bool isJump = true;
        int line = 0;
    };

    Place GetPlace(const ScriptCall& call) const;
    void AddScenes(const Scene& meant, std::vector<Place>& places) const;
    template <class IsMeant>
    std::set<Place> Follow(std::vector<Place> open, IsMeant isMeant) const;
    std::optional<Scene> GetNextOnRound(const Scene& scene) const;

    std::map<Scene, Lines> m_scenes;
    std::multimap<Place, Way> m_ways; // by where they begin
};

} // namespace sampledata
