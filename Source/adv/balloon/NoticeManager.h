#pragma once

#include "game/save/SaveParts.h"
#include "ui/ObjectPointer.h"

#include <map>
#include <memory>
#include <string>
#include <vector>

class CWave;

// Short texts that the script registers now and shows later, when their flag is set: a stack of balloons in the top
// right corner. The registered ones are saved with the game; of the balloons only that they are shown. Main thread
// only.
class CNoticeManager
{
public:
    static CNoticeManager& GetInstance();

    // Takes the place of the notice with that id. It is due while the script's flag is not 0; with a negative one,
    // always. `head` is kept and saved, but not shown.
    void Add(int id, const std::string& head, const std::string& text, int flag, bool isOnce);
    void Remove(int id) { m_notices.erase(id); }
    void Clear() { m_notices.clear(); }

    // A balloon for each notice that is due, and a chime.
    void ShowPending();
    // After a load or a jump: those that were shown there are shown again.
    void Rebuild();
    void ShowAll();
    void HideAll();
    // The balloons go, and with them the one-time notices that are due now.
    void CloseShown();
    // For the end of a scene: no sound outlives the sound device.
    void StopChime() { m_spChime.reset(); }

    void Save(CFile& file) const;
    bool Load(CFile& file);

private:
    struct NOTICE
    {
        std::string m_strHead;
        std::string m_strText;
        int m_nFlag = -1;
        bool m_bOnce = false;

        bool IsDue() const;
    };

    bool ShowDue();
    void PlayChime();

    std::map<int, NOTICE> m_notices;
    std::vector<CObjectPointer> m_shown;
    std::shared_ptr<CWave> m_spChime;
};

// The notices' part of a save slot. The speech balloons travel in the state map; its `collect` puts them there.
extern const SavePart g_noticePart;
