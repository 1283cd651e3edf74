#pragma once

#include "waza/asset/TableSound.h"
#include "waza/file/TablePaths.h"

#include <vector>

class CBattleVoice : public TableSound
{
public:
    static constexpr const char* kTag = "Source\\CBattleVoice";
    void Fields(ToolFields& f) { TableSound::Fields(f, "項目名"); }
};

// A kind of line (a cry when hit, a word of victory), or an emotion that it is said in.
struct VoiceTopic
{
    std::string name;
    std::string headerName;
};

// The voices of one character.
struct BattleVoiceGroup
{
    void Fields(ToolFields& f);

    std::string name;
    std::string headerName;
    std::vector<CBattleVoice> voices;
    int saveIndex = -1;
};

// The battle voice table: every line that battles play, by character, and the categories that all units' own voice
// tables share. battle/stage/BattleVoices.h plays it.
class CBattleVoiceGroupManager
{
public:
    static constexpr const char* kTag = "Source\\CBattleVoiceGroupManager";

    // False when the file is missing or damaged, or could not be written. What was read whole stays.
    bool Load();
    bool Save(ToolForm form = ToolForm::Binary) const;
    void Fields(ToolFields& f);

    int GetCount() const { return static_cast<int>(groups.size()); }
    int GetCategoryCount() const { return static_cast<int>(categories.size()); }

    // Null for numbers outside the table.
    BattleVoiceGroup* GetGroup(int group);
    CBattleVoice* GetVoice(int group, int number);

    // Editing. A record is appended when there is no such place, and named after its neighbour.
    VoiceTopic& InsertCategory(int position);
    BattleVoiceGroup& InsertGroup(int position, BattleVoiceGroup group = {});
    CBattleVoice* InsertVoice(int group, int position); // null without such a group
    bool DeleteCategory(int position);
    bool DeleteGroup(int position);
    bool DeleteVoice(int group, int position);

    std::vector<VoiceTopic> categories;
    std::vector<BattleVoiceGroup> groups;
    int naviCharacter = -1; // whose navigation voices are loaded; in no file
};

// Lives from the start of battle play to its end.
inline std::unique_ptr<CBattleVoiceGroupManager> m_lpVoiceGroupManager;
