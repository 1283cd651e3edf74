#pragma once

#include "waza/asset/BattleVoiceGroupManager.h"

class CAnvelt;

// One voice that a unit may say.
struct MekaVoiceLine
{
    int voice = 0;
    int group = -1;      // of the battle voice table; -1: the table's own
    int probability = 0; // percent; what a row leaves of 100 is silence
};

// What a unit group says: lines by category and emotion. The categories of the battle voice table come first, then
// the table's own. Part of its unit group; battle/stage/BattleVoices.h plays it. Copies are deep.
class CMekaGroupVoiceManager
{
public:
    static constexpr const char* kTag = "Source\\CMekaGroupVoiceManager";
    using Row = std::vector<MekaVoiceLine>;

    void Clear() { *this = {}; }
    void Assign(const CMekaGroupVoiceManager& other) { *this = other; }

    // The battle voice table must have as many categories as it had when the file was written.
    void Fields(ToolFields& f);
    void SaveData(CWazaToolFile& file) const;
    void LoadData(CWazaToolFile& file);

    int GetCategoryCount() const;
    std::string GetCategoryName(int category) const; // "ERROR!!" without such a category
    int GetOwnCategoryCount() const { return static_cast<int>(m_categories.size()); }
    int GetEmotionCount() const { return static_cast<int>(m_emotions.size()); }
    int GetRowCount(int category) const;

    // Null, or 0, for numbers outside.
    const VoiceTopic* GetOwnCategory(int index) const;
    const VoiceTopic* GetEmotion(int index) const;
    const MekaVoiceLine* GetLine(int category, int emotion, int line) const;
    int GetLineCount(int category, int emotion) const;

    // Draws a line by the probabilities; null is silence. Main thread.
    const MekaVoiceLine* SelectLine(int category, int emotion) const;
    int GetVoiceGroup(const MekaVoiceLine& line) const { return line.group >= 0 ? line.group : characterGroup; }

    // The lines of the shared categories in one emotion, or in all for a negative one.
    void RegisterVoices(CAnvelt& set, int emotion) const;
    void RegisterCategory(CAnvelt& set, int category) const;

    // Editing. A record is appended when there is no such place, and named after its neighbour. Rows are plain
    // lists of lines; null outside the table.
    VoiceTopic& InsertOwnCategory(int position);
    VoiceTopic& InsertEmotion(int position);
    void DeleteOwnCategory(int position);
    void DeleteEmotion(int position);
    Row* EditRow(int category, int emotion);
    void CopyCategory(int from, int to);

    int characterGroup = -1;

private:
    const Row* FindRow(int category, int emotion) const;
    void RegisterRow(CAnvelt& set, int category, int emotion) const;
    void LineFields(ToolFields& f);
    void MakeTables();

    std::vector<VoiceTopic> m_categories;
    std::vector<VoiceTopic> m_emotions;
    std::vector<std::vector<Row>> m_tables; // by category, then emotion
};
