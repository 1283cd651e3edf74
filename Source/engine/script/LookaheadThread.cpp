#include "engine/script/LookaheadThread.h"

#include "engine/platform/file/Pack.h"
#include "engine/platform/sound/WaveManager.h"
#include "engine/platform/thread/LoadsBesideGame.h"
#include "state/ControllerState.h"
#include "state/Settings.h"

#include <utility>

namespace
{

constexpr int kFirstSteps = 5; // labels: a scene and its first words
constexpr int kPatience = 30;  // frames

int GetPatience()
{
    return g_loadsBesideGame ? kPatience : 0;
}

} // namespace

void CLookaheadThread::Main()
{
    if (HasWork())
    {
        m_script.RefillBudget();
        m_script.Execute();
        m_bAtEnd = m_script.HasEnded();
        m_label = m_script.GetStoryLabel();
        return;
    }
    const std::lock_guard guard(m_restLock);
    if (HasWork())
        return;
    m_bResting = true;
    Suspend();
}

// A place can name many sounds of which one is heard, and that one last. So what the main script waits for does not
// count, but for a limit of its own.
bool CLookaheadThread::HasRoom()
{
    if (m_patience <= 0)
        return m_script.IsBelowLimit();
    return m_script.GetBytes() < 2 * CLookaheadScript::kBudget && m_script.IsBelowLimit(m_firstSteps);
}

// Whether there is room for more is the worker's own business, since that takes a while under a lock. Whoever holds one
// may have lost the processor: then the next frame tries again.
void CLookaheadThread::Wake()
{
    m_isWanted = m_isHalting;
    if (m_isHalting || m_bStopped)
        return;
    const std::unique_lock lock(m_restLock, std::try_to_lock);
    m_isWanted = !lock;
    if (lock && !m_bAtEnd && m_bResting.exchange(false))
        CThread::Resume();
}

// The worker gives up the rest of a command that reads many files.
void CLookaheadThread::Halt()
{
    m_script.SetGivingUp(true);
    AskToSuspend();
    m_isHalting = true;
    m_isWanted = false;
    m_mainLabel = -1;
    Follow();
}

void CLookaheadThread::Follow()
{
    if (!m_isHalting && m_isWanted)
        Wake();
    if (!m_isHalting || !IsParked())
        return;
    m_isHalting = false;
    m_script.SetGivingUp(false);
    m_script.ClearPreloads();
    m_bResting = true;
    GoToPlace();
    if (m_mainLabel >= 0)
        m_script.SetMainLabel(m_mainLabel);
    if (!m_isWanted)
        return;
    m_script.CopyStands(m_scene.getStands()); // its last command may have moved them
    Wake();
}

void CLookaheadThread::GoToPlace()
{
    if (m_strLoaded != m_strName)
    {
        m_bAtEnd = true; // until it is told where to begin
        if (!m_script.Load(m_strName, g_contentPack.get()))
            m_strName.clear();
        m_strLoaded = m_strName;
    }
    const Place place = std::exchange(m_place, {});
    if (!place.restart || m_strLoaded.empty())
        return;
    (m_script.*place.restart)(place.number);
    m_label = m_script.GetStoryLabel();
    if (g_loadsBesideGame) // the main script waits here, so what is left of its label is still to come
        m_script.SetMainLabel(m_label - 1);
    m_firstSteps = m_label + kFirstSteps;
    m_bAtEnd = false;
}

void CLookaheadThread::TakePlayersWishes()
{
    m_script.FollowVoiceSpeed();
    m_script.SetVoicesWanted(m_scene.areVoicesWanted());
}

void CLookaheadThread::Sync(int mainLabel)
{
    Follow();
    TakePlayersWishes();
    if (m_scene.hasChoiceButtons())
        return;
    if (m_isHalting)
        m_mainLabel = mainLabel;
    else
        m_script.SetMainLabel(mainLabel);
    Wake();
}

void CLookaheadThread::Resume()
{
    if (g_bConfigStart || g_settings.noLookahead)
    {
        Stop();
        return;
    }
    m_bStopped = false;
    TakePlayersWishes();
    m_script.CopyStands(m_scene.getStands());
    m_patience = GetPatience();
    Wake();
}

void CLookaheadThread::Stop()
{
    m_bStopped = true;
    Halt();
}

void CLookaheadThread::StopAndWait()
{
    Stop();
    Suspend();
    Follow();
}

void CLookaheadThread::LoadScript(const std::string& name)
{
    if (name == m_strName)
        return;
    m_strName = name;
    m_place = {};
    Halt();
}

void CLookaheadThread::JumpToMarker(int marker)
{
    Jump({&CLookaheadScript::RestartAtMarker, marker}, 0);
}

void CLookaheadThread::JumpToLabel(int label)
{
    if (label < 0) // in front of the first one, its marker is the right place
        return;
    Jump({&CLookaheadScript::RestartAtLabel, label}, GetPatience());
}

void CLookaheadThread::Jump(Place place, int patience)
{
    m_place = place;
    m_patience = patience;
    Halt();
    if (!m_scene.hasChoiceButtons())
        Wake();
}

bool CLookaheadThread::IsPlaceReady()
{
    if (m_patience > 0 && !m_bStopped)
    {
        const bool hasAsked = !m_isHalting && !m_isWanted && (m_bResting || m_label > m_firstSteps);
        if (!hasAsked || m_script.IsLoading(m_firstSteps))
            return --m_patience == 0;
    }
    m_patience = 0;
    return true;
}

void ReleaseCachedSounds()
{
    if (g_lookahead)
        g_lookahead->GetScript().ClearSoundPreloads();
    else
        g_waveManager->ReleaseAll();
}
