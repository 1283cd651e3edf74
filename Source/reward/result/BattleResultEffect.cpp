/*
 * Counts the gains of a battle into g_battleStatus frame by frame and then waits to be dismissed.
 * Update runs the step that m_pfnStep points to: SeqCountUp, SeqWaitItems if something dropped,
 * SeqWaitClose and, after Close, SeqWaitChildren, which releases the screen. Each Count hands its
 * amount over in chunks that stop at the next level, where OnLevelUp, OnLibidoFull or
 * OnTrustLevelUp settles what follows from it. Skipping, Release and Leave go through the same
 * counting steps without the waits, so what is left is still written when the screen ends early.
 */
#include "reward/result/BattleResultEffect.h"

#include "battle/rule/BattleRewards.h"
#include "engine/graphics/sprite/Anime.h"
#include "engine/platform/sound/Wave.h"
#include "engine/platform/sound/WaveManager.h"
#include "game/AttackLock.h"
#include "game/FieldTables.h"
#include "game/party/BattleStatus.h"
#include "menu/common/EffectBurst.h"
#include "menu/common/HelpInfoWindow.h"
#include "menu/common/HeroineVoices.h"
#include "menu/common/MenuKit.h"
#include "menu/common/popup/LevelNotice.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "reward/result/ResultCharWindow.h"
#include "reward/result/ResultGetItemWindow.h"
#include "reward/result/ResultTrust.h"
#include "state/InputState.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/LoadSprite.h"
#include "ui/ObjectManager.h"
#include "ui/TellObjects.h"

#include <algorithm>
#include <climits>
#include <utility>

using CBattleCommon::g_battleStatus;

namespace
{

constexpr int kChunkFrames = 60;
constexpr int kPauseFrames = 20;
constexpr int kSkipLockFrames = 60;
constexpr int kLateStrikeFrames = 75; // after the last number
constexpr int kMostBoosts = 10;

constexpr int kPromptPattern = 3;
constexpr int kTrustHeight = 70;

constexpr int kSparks = 20;
constexpr Point kLevelBurst{270, 30};
constexpr Point kLibidoBurst{270, 270};
constexpr Point kTrustBurst{90, 25};

// The partner lets the leader finish.
constexpr int kPartnerLevelUpDelay = 40;
constexpr int kPartnerTrustDelay = 70;

// Found by exact level in OnTrustLevelUp. Trust rises one level at a time there, so neither entry
// is jumped over.
constexpr struct TrustAbility
{
    int level;
    const char* name;
    const char* description;
    int helpPage;
} kTrustAbilities[] = {
    {3, "パートナーカウンター", "ジャストガード成功時に\nパートナーが反撃を行なってくれます", 62},
    {6, "気絶援護", "プレイヤー気絶時に\nパートナーが援護を行なってくれます", 61},
};

// The sparks belong to the screen and not to the window, whose corner only gives the place.
// Without a window there are none.
void Burst(CObject& parent, const CObjectPointer& window, Point place)
{
    if (window)
        CreateEffectObjects(&parent, window->GetX() + place.x, window->GetY() + place.y, DrawPriority::Default,
                            kSparks);
}

// Trust is the same both ways.
void SetTrust(int one, int other, int level, int experience)
{
    // The values come in by copy, so a caller may pass what it reads from the very entries written
    // here.
    for (const auto& [from, to] : {std::pair(one, other), std::pair(other, one)})
    {
        g_battleStatus.heroines[from].trustLevel[to] = level;
        g_battleStatus.heroines[from].trustExperience[to] = experience;
    }
}

} // namespace

// Count

void CBattleResultEffect::Count::Add(int amount)
{
    // A negative amount counts as 0. The sum is made in 64 bits and stops at INT_MAX: 2147483000
    // and 1000 give 2147483647.
    remaining = static_cast<int>(std::min<long long>(0LL + remaining + std::max(amount, 0), INT_MAX));
}

int CBattleResultEffect::Count::Advance(bool isSkipped)
{
    // Handing out differences keeps the sum exact: however a chunk of 90 is spread over its 60
    // frames, the parts add up to 90.
    const int before = chunk.GetValue();
    isSkipped ? chunk.Finish() : chunk.Increment();
    return chunk.GetValue() - before;
}

bool CBattleResultEffect::Count::HasPaused(bool isSkipped)
{
    // False for 20 calls and true on the 21st. The reset makes the next level pause just as long.
    if (!isSkipped && pausedFrames++ < kPauseFrames)
        return false;
    pausedFrames = 0;
    return true;
}

void CBattleResultEffect::Count::StartNextChunk(long long room)
{
    // The chunk just ended is still part of remaining. Of 500 with room for 120, the first chunk
    // is 120; then 380 are left, and room for 200 makes the next one 200. A chunk is at least 1
    // even if room is 0 or less, so skipping in a loop gets on.
    remaining -= chunk.GetValue();
    if (remaining < 1)
    {
        remaining = 0;
        chunk.SetValue(0);
    }
    else
        chunk.SetRange(kChunkFrames, 0, static_cast<int>(std::clamp<long long>(room, 1, remaining)));
}

// The screen

CBattleResultEffect::CBattleResultEffect(const BattleGains& gains) : m_nSkipLock(kSkipLockFrames)
{
    m_anime = LoadSpriteWithPictures("Result.spm");
    for (const auto& [role, heroine] :
         {std::pair(Leader, g_battleStatus.battleLeader), std::pair(Partner, g_battleStatus.battlePartner)})
    {
        // A missing partner keeps heroine -1, and the counting steps pass over that role.
        if (!IsHeroine(heroine))
            continue;
        m_gains[role].heroine = heroine;
        m_gains[role].shownLevel = g_battleStatus.heroines[heroine].level;
        m_gains[role].boostsAtStart = g_battleStatus.heroines[heroine].libidoBoosts;
    }
    AddGains(gains);
    CreateWindows();
    m_startSound.Play();
}

void CBattleResultEffect::AddGains(const BattleGains& gains)
{
    RollItems(gains);
    m_gains[Leader].experience.Add(gains.expLeader);
    m_gains[Partner].experience.Add(gains.expPartner);
    for (HeroineGain& gain : m_gains)
        gain.libido.Add(gains.libido);
    m_trust.Add(gains.trust);
}

void CBattleResultEffect::RollItems(const BattleGains& gains)
{
    std::vector<int> levels;
    for (const BattleGains::Item& item : gains.items)
        levels.push_back(item.level);
    RollDrops(BoostDropRates(GetDropRates(g_battleStatus.fieldMap), m_gains[Leader].heroine), levels, m_drops);
}

bool CBattleResultEffect::HasPair() const
{
    return IsHeroine(m_gains[Leader].heroine) && IsHeroine(m_gains[Partner].heroine);
}

// From the lower edge upwards.
void CBattleResultEffect::CreateWindows()
{
    // The partner stands lowest, the trust strip of 70 pixels above, then the leader. Without a
    // partner the leader moves down to the lower edge.
    int top = g_nBaseScreenHeight;
    const auto addHeroine = [&](Role role) {
        HeroineGain& gain = m_gains[role];
        if (!IsHeroine(gain.heroine))
            return;
        top -= CBattleResultCharWindow::kHeight;
        gain.window.Set(MakeChild<CBattleResultCharWindow>(*this, gain.heroine, 0, top, role == Leader));
    };
    addHeroine(Partner);
    if (HasPair())
    {
        top -= kTrustHeight;
        m_trustWindow.Set(MakeChild<CBattleResultTrust>(*this, 0, top));
        RefreshTrust();
    }
    addHeroine(Leader);
}

void CBattleResultEffect::RefreshTrust()
{
    const int leader = m_gains[Leader].heroine;
    const int partner = m_gains[Partner].heroine;
    const HeroineStatus& status = g_battleStatus.heroines[leader];
    if (m_trustWindow)
        m_trustWindow->SetValues(status.trustLevel[partner], g_battleStatus.GetTrustExpThreshold(leader, partner),
                                 status.trustExperience[partner]);
}

void CBattleResultEffect::Update()
{
    // Voices go on under a notice or the help window, while the counting stands still.
    UpdateVoices();
    if (CPopupEffectManager::GetInstance().HasGetItemRare())
        return;
    if (m_nHelpPage >= 0)
        UnlockHelp(std::exchange(m_nHelpPage, -1));
    if (!g_helpWindow)
        (this->*m_pfnStep)();
}

void CBattleResultEffect::Draw(CSurface& target, int x, int y)
{
    const ANIMEPATTERN& prompt = m_anime->Pattern(kPromptPattern);
    if (m_pfnStep == &CBattleResultEffect::SeqWaitClose)
        m_anime->Draw(target, kPromptPattern, x + g_nBaseScreenWidth - prompt.m_nWidth,
                      y + g_nBaseScreenHeight - prompt.m_nHeight);
}

// This may come while the counting is still going on; Release then writes the rest.
void CBattleResultEffect::Close()
{
    LockAttackButton(); // the next stroke opens no menu
    Tell(&CObject::Close, m_gains[Leader].window, m_gains[Partner].window, m_trustWindow, m_itemWindow);
    m_pfnStep = &CBattleResultEffect::SeqWaitChildren;
}

void CBattleResultEffect::Release()
{
    if (IsReleased())
        return;
    CObject::Release(); // the windows first, so that nothing is built for them any more
    m_bSilent = true;
    FinishCounts();
}

void CBattleResultEffect::Leave()
{
    // The counting comes before the look at m_nHelpPage, because a trust level reached here sets
    // the page even in silence. Release then has nothing left to count.
    m_bSilent = true;
    FinishCounts();
    if (m_nHelpPage >= 0)
        g_battleStatus.SetHelpSeen(m_nHelpPage);
    Release();
}

// Steps

void CBattleResultEffect::SeqCountUp()
{
    if (m_nSkipLock > 0)
        --m_nSkipLock;
    // Input is ignored for the first 59 steps; after that a held direction is enough. The calls
    // below then find everything done, and the screen moves on in the same frame.
    if (m_nSkipLock == 0 && (IsDismissInput() || g_inputState.IsHeld(InputBit::Directions)))
        FinishCounts();

    // Each result is stored before the test, so all three counts advance in the same frame. Joined
    // with && the later ones would wait for the earlier.
    const bool isLeaderDone = StepHeroine(Leader, false);
    const bool isPartnerDone = StepHeroine(Partner, false);
    const bool isTrustDone = StepTrust(false);
    if (!isLeaderDone || !isPartnerDone || !isTrustDone)
        return;
    if (m_drops.IsEmpty())
        StartWaiting();
    else
        ListItems();
}

void CBattleResultEffect::ListItems()
{
    // Set before the window is made: if there is none, SeqWaitItems goes straight on to waiting
    // for the player.
    m_pfnStep = &CBattleResultEffect::SeqWaitItems;
    m_itemWindow.Set(MakeChild<CBattleResultGetItemWindow>(*this, 0));
    if (!m_itemWindow)
        return;
    const auto list = [&](const auto& items) {
        for (const auto& item : items)
            m_itemWindow->AddLine(item);
    };
    list(m_drops.weapons);
    list(m_drops.commands);
    list(m_drops.costumes);
}

void CBattleResultEffect::SeqWaitItems()
{
    if (!m_itemWindow || m_itemWindow->IsShown())
        StartWaiting();
}

// Whoever is still striking has not read it yet.
void CBattleResultEffect::StartWaiting()
{
    LockAttackButton(kLateStrikeFrames);
    m_pfnStep = &CBattleResultEffect::SeqWaitClose;
}

void CBattleResultEffect::SeqWaitClose()
{
    if (IsDismissInput())
        Close();
}

void CBattleResultEffect::SeqWaitChildren()
{
    if (!m_gains[Leader].window && !m_itemWindow)
        Release();
}

// Counting

void CBattleResultEffect::FinishCounts()
{
    // Each pass ends a chunk and starts the next with at least 1, so the loops come to an end.
    // m_bSilent decides whether sounds and notices come along.
    for (const Role role : {Leader, Partner})
    {
        while (!StepHeroine(role, true))
        {
        }
    }
    while (!StepTrust(true))
    {
    }
}

bool CBattleResultEffect::StepHeroine(Role role, bool isSkipped)
{
    if (!IsHeroine(m_gains[role].heroine))
        return true;
    // Stored first, so that libido is counted in the same frame even while experience is not done.
    const bool isExperienceDone = StepExperience(role, isSkipped);
    return StepLibido(m_gains[role], isSkipped) && isExperienceDone;
}

bool CBattleResultEffect::StepExperience(Role role, bool isSkipped)
{
    HeroineGain& gain = m_gains[role];
    Count& count = gain.experience;
    const HeroineStatus& status = g_battleStatus.heroines[gain.heroine];
    if (count.IsDone())
        return true;
    if (const int counted = count.Advance(isSkipped))
    {
        g_battleStatus.AddExp(gain.heroine, counted);
        if (gain.window)
            gain.window->SetExperience(count.chunk.GetValue());
    }
    if (!count.chunk.IsAtEnd())
        return false;
    // The party has the new level as soon as the experience is added, while shownLevel lags behind
    // until the pause is over. The gap between them is what tells of a level-up.
    if (gain.shownLevel < status.level)
    {
        if (!count.HasPaused(isSkipped))
            return false;
        OnLevelUp(role);
    }
    // Where experience has reached its limit there is no next level to stop at.
    const bool isAtLimit = status.experience >= BATTLESTATUS::kMaxExperience;
    // With a threshold of 500 and 380 experience, the next chunk is at most 120.
    count.StartNextChunk(isAtLimit ? INT_MAX : 0LL + GetExpThreshold(gain.shownLevel) - status.experience);
    return false;
}

bool CBattleResultEffect::StepLibido(HeroineGain& gain, bool isSkipped)
{
    Count& count = gain.libido;
    HeroineStatus& status = g_battleStatus.heroines[gain.heroine];
    if (count.IsDone())
        return true;
    if (const int counted = count.Advance(isSkipped))
    {
        status.libido += counted;
        if (gain.window)
            gain.window->SetLibidoGauge(count.chunk.GetValue());
    }
    if (!count.chunk.IsAtEnd())
        return false;
    if (status.libido >= BATTLESTATUS::GetHeroineGaugeMax())
    {
        if (!count.HasPaused(isSkipped))
            return false;
        OnLibidoFull(gain);
    }
    // After the tenth boost the rest is dropped. This must come before StartNextChunk, which then
    // ends the count.
    if (status.libidoBoosts >= kMostBoosts)
        count.remaining = 0;
    count.StartNextChunk(0LL + BATTLESTATUS::GetHeroineGaugeMax() - status.libido);
    return false;
}

bool CBattleResultEffect::StepTrust(bool isSkipped)
{
    if (!HasPair() || m_trust.IsDone())
        return true;
    const int leader = m_gains[Leader].heroine;
    const int partner = m_gains[Partner].heroine;
    // References to the stored values: after SetTrust they show the new level and trust, so the
    // room below is measured towards the next threshold.
    const int& level = g_battleStatus.heroines[leader].trustLevel[partner];
    const int& trust = g_battleStatus.heroines[leader].trustExperience[partner];
    if (const int counted = m_trust.Advance(isSkipped))
    {
        // The cap stays one below INT_MAX, so a threshold of INT_MAX is never reached.
        SetTrust(leader, partner, level, static_cast<int>(std::min<long long>(0LL + trust + counted, INT_MAX - 1)));
        if (m_trustWindow)
            m_trustWindow->SetGain(m_trust.chunk.GetValue());
    }
    if (!m_trust.chunk.IsAtEnd())
        return false;
    if (const int threshold = g_battleStatus.GetTrustExpThreshold(leader, partner); trust >= threshold)
    {
        if (!m_trust.HasPaused(isSkipped))
            return false;
        // Trust starts anew at each level, with any surplus carried along: level 2 with 100 of 100
        // becomes level 3 with 0.
        SetTrust(leader, partner, level + 1, trust - threshold);
        OnTrustLevelUp();
    }
    m_trust.StartNextChunk(0LL + g_battleStatus.GetTrustExpThreshold(leader, partner) - trust);
    return false;
}

// What comes of it

void CBattleResultEffect::OnLevelUp(Role role)
{
    HeroineGain& gain = m_gains[role];
    const int level = g_battleStatus.heroines[gain.heroine].level;
    // Growth is given once for each level passed, also in silence, since only the showing may be
    // left out.
    for (; gain.shownLevel < level; ++gain.shownLevel)
    {
        const std::array<int, Stat::Count> growth = g_battleStatus.AddGrowth(gain.heroine);
        for (int stat = 0; stat < Stat::Count; ++stat)
            if (gain.window && growth[stat] > 0)
                gain.window->ShowGrowth(stat, growth[stat]);
    }
    if (m_bSilent)
        return;
    if (gain.window)
        gain.window->RefreshLevel();
    Burst(*this, gain.window, kLevelBurst);
    for (const popup::Sound& sound : m_levelSounds)
        sound.Play();
    PlayVoice(role, VoiceKind::LevelUp);
    AnnounceLevelLimits(gain.heroine, level);
}

void CBattleResultEffect::OnLibidoFull(HeroineGain& gain)
{
    HeroineStatus& status = g_battleStatus.heroines[gain.heroine];
    status.tensionLevel = std::min(status.tensionLevel + 1, BATTLESTATUS::kMaxTensionLevel);
    // Judged after the raise, so whoever reaches the top level now, or was there already, has the
    // gauge emptied. Below it the surplus stays: with a gauge of 1000, 1030 leaves 30.
    const bool isAtTop = status.tensionLevel == BATTLESTATUS::kMaxTensionLevel;
    status.libido = isAtTop ? 0 : status.libido - BATTLESTATUS::GetHeroineGaugeMax();
    status.libidoBoosts = std::min(status.libidoBoosts + 1, kMostBoosts);
    if (m_bSilent)
        return;
    m_libidoSound.Play();
    Burst(*this, gain.window, kLibidoBurst);
    if (!gain.window)
        return;
    gain.window->RefreshLibidoGauge();
    gain.window->SetLibidoLevelUps(status.libidoBoosts - gain.boostsAtStart);
}

void CBattleResultEffect::OnTrustLevelUp()
{
    const int level = g_battleStatus.heroines[m_gains[Leader].heroine].trustLevel[m_gains[Partner].heroine];
    const auto ability = std::ranges::find(kTrustAbilities, level, &TrustAbility::level);
    // Kept also in silence, for Leave. Otherwise Update opens the page after the notice.
    if (ability != std::end(kTrustAbilities))
        m_nHelpPage = ability->helpPage;
    if (m_bSilent)
        return;
    RefreshTrust();
    if (m_trustWindow)
        m_trustWindow->MarkLevelUp();
    Burst(*this, m_trustWindow, kTrustBurst);
    if (ability != std::end(kTrustAbilities))
        CPopupEffectManager::GetInstance().ShowGetItemRare(ability->name, "が使えるようになりました！",
                                                           ability->description, -1);
    m_trustSound.Play();
    PlayVoice(Leader, VoiceKind::Trust);
    PlayVoice(Partner, VoiceKind::Trust);
}

void CBattleResultEffect::PlayVoice(Role role, VoiceKind kind)
{
    VoiceSlot& slot = m_voices[role];
    const bool isOfTrust = kind == VoiceKind::Trust;
    // A level-up gives way to a trust voice that is playing, while a trust voice cuts off whatever
    // the slot plays.
    const bool mustListen = !isOfTrust && slot.kind == VoiceKind::Trust && slot.sound && slot.sound->IsPlaying();
    if (g_gameMode == GameMode::Diravi || mustListen)
        return;
    if (slot.sound)
        slot.sound->Stop();
    const int heroine = m_gains[role].heroine;
    const std::string name = isOfTrust ? GetBattleVoiceName(heroine) : GetAttackVoiceName(heroine);
    const int partnerDelay = isOfTrust ? kPartnerTrustDelay : kPartnerLevelUpDelay;
    slot = {name.empty() ? nullptr : LoadSoundOggOrWav(name), role == Leader ? 0 : partnerDelay, kind};
}

void CBattleResultEffect::UpdateVoices()
{
    for (VoiceSlot& slot : m_voices)
    {
        // A delay of 0 plays at the next call and one of 40 at the 41st. The slot then stays at
        // -1, so it plays once.
        if (slot.delay < 0 || --slot.delay >= 0 || !slot.sound)
            continue;
        slot.sound->SetVolume(GetVolume(g_settings.voiceVolume));
        slot.sound->Play();
    }
}
