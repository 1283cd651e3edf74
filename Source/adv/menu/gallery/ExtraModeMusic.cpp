// The music of the extra mode. Its bar works in all galleries; only the music gallery's play list holds music.

#include "adv/menu/gallery/ExtraMode.h"

#include "adv/menu/gallery/Gallery.h"
#include "adv/menu/gallery/PlayList.h"
#include "adv/scene/sound/Bgm.h"
#include "engine/platform/file/MapData.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

#include <utility>

namespace
{

constexpr int kFadeOutTime = 400; // hundredths of a second
constexpr int kPauseFrames = 180; // between two pieces

int GetCurrentBgm()
{
    return g_stateMap.GetInt(key::BgmNumber, -1);
}

// -1 when the gallery does not list it.
int FindCurrentEntry()
{
    for (int entry = 0; entry < GetEntryCount(Gallery::Bgm); ++entry)
        if (GetEntryValue(Gallery::Bgm, entry) == GetCurrentBgm())
            return entry;
    return -1;
}

} // namespace

bool CExtraMode::HasBgmList() const
{
    return m_nGallery == Gallery::Bgm && !g_playList.entries.empty();
}

// Each piece is heard once to its end and fades away; after a pause the next begins.
void CExtraMode::UpdateBgmList()
{
    if (!HasBgmList() || g_playList.position < 0)
        return;
    if (g_currentBgm && g_currentBgm->IsPlaying())
    {
        const int position = g_currentBgm->GetPositionMs();
        const bool hasLooped = position < std::exchange(m_nBgmPosition, position);
        if (hasLooped && !g_currentBgm->IsFadingOut())
            g_currentBgm->FadeOut(kFadeOutTime);
    }
    else if (++m_nSilentFrames > kPauseFrames)
        NextBgm();
}

void CExtraMode::PlayNumber(int bgm)
{
    g_stateMap.m_mapInt[key::BgmNumber] = bgm;
    PlayBgm(bgm, 100, 0, 100, 0);
    m_nSilentFrames = 0;
    m_nBgmPosition = 0;
}

void CExtraMode::SelectBgm(int entry)
{
    g_playList.position = FindInPlayList(entry);
    PlayNumber(GetEntryValue(Gallery::Bgm, entry));
}

void CExtraMode::StepBgm(int step)
{
    if (HasBgmList() && g_playList.position >= 0)
        return SelectBgm(g_playList.entries[StepAround(g_playList.position, step, std::ssize(g_playList.entries))]);

    const int count = GetEntryCount(Gallery::Bgm);
    const int current = FindCurrentEntry();
    int entry = GetCurrentBgm() < 0 ? 0 : current >= 0 ? StepAround(current, step, count) : step < 0 ? count - 1 : 0;
    for (int tried = 0; tried < count; ++tried, entry = StepAround(entry, step, count))
        if (IsEntryUnlocked(Gallery::Bgm, entry))
            return PlayNumber(GetEntryValue(Gallery::Bgm, entry));
}

void CExtraMode::PlayGalleryBgm()
{
    if (HasBgmList())
        SelectBgm(FindInPlayList(FindCurrentEntry()) >= 0 ? FindCurrentEntry() : g_playList.entries.front());
    else if (GetCurrentBgm() < 0)
        NextBgm();
    else
        PlayNumber(GetCurrentBgm());
}

// The play list stops, too.
void CExtraMode::StopGalleryBgm()
{
    if (HasBgmList())
        g_playList.position = -1;
    StopBgm();
}
