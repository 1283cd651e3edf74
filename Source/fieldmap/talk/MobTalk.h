#pragma once

#include "ui/ObjectPointer.h"

#include <map>
#include <optional>
#include <string>

class CFile;
class CMobTalkableIcon;

// What the player can start while she walks freely. Scripts fill both lists; both are parts of every save. Mobs are
// script units, by their ids. Main thread only.

// A marker of a script. It gets the number of the mob or area as its first value.
struct MOBTALK
{
    // False, and nothing has changed, when the script cannot be loaded; it is not tried again.
    bool Start(int number);

    int m_nEntryNo = -1; // below 0 a mob has nothing to say
    std::string m_strScript;
    bool m_hasFailed = false;
};

// Who can be talked to, the signs above their heads, and the icon that marks whom the player would talk to now.
class CMobTalkIconManager
{
public:
    // `kind` as CMobTalkableIcon has them; with 0 a mob has no sign of its own.
    void SetMobState(int mobId, int kind);
    void AddTalk(int mobId, const std::string& script, int entryNo);
    void RemoveMob(int mobId);
    void Clear();

    // The talk icon; a negative id closes it. The mobs' signs show again.
    void SetIconState(int mobId, int kind);
    void HideAllIcons();
    int GetTalkTarget() const; // -1 nobody

    // Marks the nearest mob in front of the player, and starts its talk when she decides. True when it has begun.
    bool CheckTalk(int x, bool isFacingLeft);

    void Save(CFile& file) const;
    bool Load(CFile& file);

private:
    void ShowMobIcon(int mobId, int kind);
    void RefreshMobIcons();
    void HideMobIcons();
    void SetTalkIcon(int mobId, int kind);
    std::optional<int> FindMobInReach(int x, bool isFacingLeft) const;

    std::map<int, int> m_mobKinds;
    std::map<int, MOBTALK> m_talks;
    TObjectPointer<CMobTalkableIcon> m_opTalkIcon;
    std::map<int, TObjectPointer<CMobTalkableIcon>> m_mobIcons;
};

// Stretches of the map that start a script as soon as the player stands in them, and again as long as she does.
class CTalkAreaTable
{
public:
    void Add(int number, int x1, int x2, const std::string& script, int entryNo);
    void Remove(int number) { m_areas.erase(number); }
    void Clear() { m_areas.clear(); }

    // True when a script has begun.
    bool TryTalk(int x);

    void Save(CFile& file) const;
    bool Load(CFile& file);

private:
    struct TALKAREA
    {
        int m_nLeft; // both ends belong to it
        int m_nRight;
        MOBTALK m_talk;
    };

    std::map<int, TALKAREA> m_areas;
};

CMobTalkIconManager& GetFieldMobState();
CTalkAreaTable& GetFieldTalkAreas();
