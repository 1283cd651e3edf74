#pragma once

#include "sampledata/Content.h"
#include "sampledata/script/SceneWays.h"
#include "sampledata/script/ScriptBody.h"

#include <string>
#include <string_view>
#include <vector>

struct SystemData;

namespace sampledata
{

// The room that the definition gives to a message, down to the lower edge of its window.
struct MessageRoom
{
    const SystemData& definition;
    int width;
    int height;
};

// What a message holds, as far as it can be told without the game: lines are counted by the widths of their
// characters, and a value that is put in counts as empty.
struct MessageSurvey
{
    int height = 0;
    std::vector<std::string> voices = {};
    std::vector<std::string> expressions = {};
    std::string mistake = {}; // the first one
};

// Stands in a text for a value that only the game knows.
inline constexpr char kSomeValue = '\x7F';

// `text` is CP932 with markup.
MessageSurvey SurveyMessage(std::string_view text, const MessageRoom& room);

// What scripts can ask for by number: the rows of a table.
struct RowKind
{
    std::string_view name;
    const char* table;
    bool hasNone = true;           // numbers below 0 mean nobody, all or the like
    const char* further = nullptr; // the table whose rows are counted behind those of the first
};

inline constexpr RowKind kRowKinds[] = {
    {"character", "VoiceCharacter"},
    {"costume", "Costume", false},
    {"enemy", "EnemyUnitInfo", false},
    {"event", "Event"},
    {"field", "FieldMap"},
    {"heroine", "CharStatus"},
    {"location", "Location"},
    {"named enemy", "FieldMapUniqueUnit"},
    {"objective", "Sequence", false},
    {"place for a stand", "StandPosition"},
    {"quest", "QuestInfo", false},
    {"scene", "ScenePicture"},
    {"stand", "Character"},
    {"technique", "Command", false, "DiraviCommand"},
    {"tune", "Bgm"},
    {"visual", "Visual"},
    {"weapon", "Weapon", false},
};

using ScriptRows = std::map<std::string_view, std::vector<bool>>; // by kind: whether there is such a row

// Finds at once what would only show when a player comes there: a file, a marker or a row that a command asks for and
// nobody makes, markup that means nothing, a message that is longer than its window, a scene that stands still or goes
// round for ever. Values are followed through functions that hand them on. Only what stands in the source can be
// checked.
class ScriptChecks : public ScriptInspector
{
public:
    ScriptChecks(const MessageRoom& room, const ScriptSpeakers& speakers, ScriptRows rows,
                 std::vector<SceneStart> starts, Content& content)
        : m_room(room), m_speakers(speakers), m_rows(std::move(rows)), m_starts(std::move(starts)), m_content(content)
    {
    }

    void SeeStory(const ScriptLine& line) override;
    void SeeCall(const ScriptCall& call) override;
    void SeeScript(const CompiledScript& script) override;
    void Finish() override;

private:
    // What a parameter names: "sound", "enemy", "marker of Harbour".
    using Kinds = std::set<std::string>;

    void CheckText(const ScriptCall& call, const Expression& text, bool isMessage) const;
    Kinds GetKinds(const ScriptCall& call, std::size_t parameter) const;
    void CheckValue(const ScriptCall& call, const Expression& value, const std::string& kind) const;
    void CheckNumber(const ScriptCall& call, int number, const std::string& kind) const;
    // Refuses a place that has no such marker; `place` is who asks for it.
    void RequireMarker(const std::string& script, int marker, const std::string& place) const;
    void CheckWays();
    void AddFunctionWays(const ScriptCall& call);

    const MessageRoom& m_room;
    const ScriptSpeakers& m_speakers;
    const ScriptRows m_rows;
    const std::vector<SceneStart> m_starts;
    Content& m_content;
    std::vector<ScriptCall> m_calls;
    std::map<std::string, std::set<int>> m_markers; // by script
    SceneWays m_ways;
    std::map<std::pair<const ScriptFunction*, std::string>, Kinds> m_parameters;
};

} // namespace sampledata
