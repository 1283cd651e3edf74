/*
 * Keeps a table of texts by id and puts up one balloon for each text that is due, stacked
 * downwards from the top right corner. ShowPending also notes in the state map that they are
 * shown, and Rebuild goes by that note alone when it makes the balloons anew, without a chime.
 * CloseShown takes back the note, the balloons and the one-time texts together. Save and Load move
 * only the table, so the balloons themselves are never written to the file.
 */
#include "adv/balloon/NoticeManager.h"

#include "adv/balloon/Balloon.h"
#include "adv/balloon/BalloonManager.h"
#include "engine/platform/file/File.h"
#include "engine/platform/file/MapData.h"
#include "engine/platform/sound/Wave.h"
#include "engine/platform/sound/WaveManager.h"
#include "state/ControllerState.h"
#include "state/GlobalState.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/SystemSounds.h"

namespace
{

constexpr int kSpacing = 10; // from the screen's corner, and between two texts
constexpr int kStagger = 75; // every other balloon stands so much further left
constexpr int kSmallestRecord = 11;
constexpr const char* kAreShown = "お知らせを表示中か"; // in the state map

const GlobalState kState([] { CNoticeManager::GetInstance() = {}; });

} // namespace

const SavePart g_noticePart = {
    "notices",
    CollectBalloons,
    [](CFile& file) { CNoticeManager::GetInstance().Save(file); },
    [](CFile& file) { return CNoticeManager::GetInstance().Load(file); },
    [] { CNoticeManager::GetInstance().Clear(); },
};

bool CNoticeManager::NOTICE::IsDue() const
{
    // A negative flag settles it at once, so GetScriptFlag is never asked for a negative number.
    return m_nFlag < 0 || GetScriptFlag(m_nFlag) != 0;
}

CNoticeManager& CNoticeManager::GetInstance()
{
    static CNoticeManager manager;
    return manager;
}

void CNoticeManager::Add(int id, const std::string& head, const std::string& text, int flag, bool isOnce)
{
    m_notices[id] = {head, text, flag, isOnce};
}

void CNoticeManager::ShowPending()
{
    // With nothing on the screen there is neither a note in the state map nor a chime.
    if (!ShowDue())
        return;
    g_stateMap.m_mapInt[kAreShown] = 1;
    if (!g_bStateReplay)
        PlayChime();
}

bool CNoticeManager::ShowDue()
{
    Point corner{g_nBaseScreenWidth - kSpacing, kSpacing};
    for (const auto& [id, notice] : m_notices)
    {
        if (!notice.IsDue())
            continue;
        CBalloon* const balloon =
            RegisterObject(std::make_unique<CSystemBalloon>(BALLOONARGS{.position = corner,
                                                                        .text = notice.m_strText,
                                                                        .color = GetCharTextColorNo(-1),
                                                                        .type = BalloonType::Rough}));
        // A text without a balloon leaves the corner where it is, so the stack gets no gap.
        if (!balloon)
            continue;
        m_shown.emplace_back().Set(balloon);
        // The width is known only once the balloon exists, so it is made at the corner and then
        // moved left by its own width, which puts its right edge there.
        balloon->MoveOffset(-balloon->m_nWidth, 0);
        // The size already counts this balloon. After the first (1, odd) the corner goes 75 to the
        // left, after the second (2, even) 75 back to the right, and so on.
        corner.x += m_shown.size() % 2 ? -kStagger : kStagger;
        corner.y += balloon->m_nHeight + kSpacing;
    }
    // Each balloon moves the corner down by its height and 10 more, so an unchanged y means that
    // none was made.
    return corner.y != kSpacing;
}

void CNoticeManager::Rebuild()
{
    for (const CObjectPointer& balloon : m_shown)
        if (balloon)
            balloon->Release();
    m_shown.clear();
    if (g_stateMap.GetInt(kAreShown))
        ShowDue();
}

void CNoticeManager::PlayChime()
{
    m_spChime = LoadSoundOggOrWav("Chime06");
    PlaySystemSe(m_spChime);
}

void CNoticeManager::ShowAll()
{
    for (const CObjectPointer& balloon : m_shown)
        if (balloon)
            balloon->Show();
}

void CNoticeManager::HideAll()
{
    for (const CObjectPointer& balloon : m_shown)
        if (balloon)
            balloon->Hide();
}

void CNoticeManager::CloseShown()
{
    // While g_nCurrentAction is negative everything stays: the balloons, the note and the one-time
    // notices.
    if (m_shown.empty() || g_nCurrentAction < 0)
        return;
    for (const CObjectPointer& balloon : m_shown)
        if (balloon)
            balloon->Close();
    m_shown.clear();
    g_stateMap.m_mapInt.erase(kAreShown);
    // The flags are read now, at closing. A one-time notice whose flag is still 0 stays registered
    // for later.
    std::erase_if(m_notices, [](const auto& entry) { return entry.second.m_bOnce && entry.second.IsDue(); });
}

void CNoticeManager::Save(CFile& file) const
{
    file.WriteDword(static_cast<std::uint32_t>(m_notices.size()));
    for (const auto& [id, notice] : m_notices)
    {
        // Load reads the fields in just this order, so a change here needs the same one there.
        file.WriteInt(id);
        file.WriteString(notice.m_strHead);
        file.WriteString(notice.m_strText);
        file.WriteInt(notice.m_nFlag);
        file.WriteBool(notice.m_bOnce);
    }
}

bool CNoticeManager::Load(CFile& file)
{
    CloseShown();
    Clear();
    for (std::uint32_t left = file.ReadCount(kSmallestRecord); left > 0; --left)
    {
        // An id that occurs twice in the file ends up as one notice, with the later values.
        NOTICE& notice = m_notices[file.ReadInt()];
        notice.m_strHead = file.GetString();
        notice.m_strText = file.GetString();
        notice.m_nFlag = file.ReadInt();
        notice.m_bOnce = file.ReadBool();
    }
    return !file.HasFailed();
}
