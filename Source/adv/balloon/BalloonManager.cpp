/*
 * Keeps the story's balloons by speaker and carries them to and from the records in g_stateMap.
 * AddBalloon makes a balloon the latest one and its text the current message, through
 * g_messageText and g_messageHolder. The pointers turn null when a balloon is gone, so loops test
 * them, and PruneDead clears out the entries after closing. Save writes the live balloons, and
 * Load releases them and builds new ones from the records. While g_bStateReplay is set, priorities
 * and deletions work on the records instead of live balloons.
 */
#include "adv/balloon/BalloonManager.h"

#include "adv/balloon/Balloon.h"
#include "adv/balloon/BalloonRecord.h"
#include "adv/balloon/NoticeManager.h"
#include "adv/balloon/Speaker.h"
#include "adv/scene/message/Message.h"
#include "adv/scene/message/MessageRecord.h"
#include "engine/graphics/DrawMode.h"
#include "engine/platform/file/MapData.h"
#include "game/SceneSteps.h"
#include "state/ControllerState.h"
#include "state/GlobalState.h"
#include "state/PersistentTables.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/ObjectManager.h"
#include "ui/text/String.h"

#include <algorithm>

namespace
{

using balloonKey::Numbered;

constexpr int kPrioritiesOfBalloon = 3; // shadow, body, text

// Puts an empty manager in place of the old one but, unlike ReleaseAll, does not call Release on
// the balloons.
const GlobalState kState([] { CBalloonManager::GetInstance() = {}; });

CBalloon* Attach(CBalloon& source, int charId, const std::string& text, Point shift)
{
    BALLOONARGS args = source.GetContinuation(shift);
    args.text = text;
    // The last number of the color table is used as it is; any other character is first turned
    // into a speaker number. The color follows from the result.
    args.character = charId == g_charColorTable.GetCount() - 1 ? charId : GetSpeakerNumber(charId);
    args.color = GetCharTextColorNo(args.character);
    return RegisterObject(std::make_unique<CBalloon>(args));
}

void HandOverTail(CBalloon& source, CBalloon& balloon, int charId)
{
    // The source loses its tails even if no head is found and the new balloon gets none.
    const std::vector<BALLOONTAIL> tails = source.TakeTails();
    const std::optional<SpeakerHead> head = FindSpeakerHead(charId);
    if (tails.empty() || !head)
        return;
    const bool isLeft = balloon.GetX() + balloon.m_nWidth / 2 < head->GetCenter().x;
    // Left or right is worked out anew from the head, while above or below is taken over from the
    // first of the old tails.
    const std::uint32_t flags = GetTailFlags(isLeft, tails.front().flags & DrawMode::MirrorY);
    balloon.SetTargetPosition(head->GetCorner(flags), flags);
}

} // namespace

CBalloonManager& CBalloonManager::GetInstance()
{
    static CBalloonManager manager;
    return manager;
}

// A balloon of priority 100 takes 99 for its shadow and 101 for its text. The result is then at
// least 103, so the next one uses 102 to 104 and does not mix with it. A speaker may have several
// balloons, and each gets its own entry.
int CBalloonManager::AddBalloon(CBalloon& balloon, int charId)
{
    m_latest = &balloon;
    m_nLatestCharId = charId;
    m_balloons.emplace(charId, m_latest);
    m_nMaxPriority = std::max(m_nMaxPriority, balloon.m_nPriority + kPrioritiesOfBalloon);
    g_messageText = balloon.GetText();
    g_messageHolder = &balloon;
    return m_nMaxPriority;
}

// In a replay the value is worked out from the records, the latest and the others alike, by the
// same rule as in AddBalloon.
int CBalloonManager::GetNextPriority() const
{
    if (!g_bStateReplay)
        return m_nMaxPriority;
    int priority = DrawPriority::Balloons;
    if (const CMapData* const records = g_stateMap.FindChild(key::Balloons))
        for (const auto& [name, record] : records->m_mapChild)
            priority = std::max(priority, record.GetInt(balloonKey::Priority) + kPrioritiesOfBalloon);
    return priority;
}

// Returns a list of its own, so that callers can close balloons without walking m_balloons
// meanwhile.
std::vector<CBalloon*> CBalloonManager::GetBalloonsOfChar(int charId) const
{
    std::vector<CBalloon*> balloons;
    for (auto [entry, end] = m_balloons.equal_range(charId); entry != end; ++entry)
        if (entry->second)
            balloons.push_back(entry->second.Get());
    return balloons;
}

CBalloon* CBalloonManager::GetLatestBalloon() const
{
    return m_latest.Get();
}

// m_nLatestCharId outlives its balloon, so it counts only as long as m_latest is set.
int CBalloonManager::GetLatestCharId() const
{
    return m_latest ? m_nLatestCharId : -1;
}

void CBalloonManager::SetKeptChar(int charId, bool isKept)
{
    if (isKept)
        m_keptChars.insert(charId);
    else
        m_keptChars.erase(charId);
}

// Erasing comes first, as the loop below uses each pointer without a test. The highest priority is
// worked out from what is left, so it can fall again when balloons close.
void CBalloonManager::PruneDead()
{
    std::erase_if(m_balloons, [](const auto& entry) { return !entry.second; });
    m_nMaxPriority = DrawPriority::Balloons;
    for (const auto& [charId, balloon] : m_balloons)
        m_nMaxPriority = std::max(m_nMaxPriority, balloon->m_nPriority + kPrioritiesOfBalloon);
}

void CBalloonManager::CloseBalloonsOfChar(int charId)
{
    for (CBalloon* const balloon : GetBalloonsOfChar(charId))
        balloon->Close();
    PruneDead();
}

// Does nothing if the latest balloon has already gone, even if its speaker still has older ones.
void CBalloonManager::CloseLatestUnlessKept()
{
    if (m_latest && !IsKeptChar(m_nLatestCharId))
        CloseBalloonsOfChar(m_nLatestCharId);
}

// Closes the balloons of kept characters too, and then forgets who was kept.
void CBalloonManager::CloseAll()
{
    for (const auto& [charId, balloon] : m_balloons)
        if (balloon)
            balloon->Close();
    m_keptChars.clear();
    PruneDead();
}

void CBalloonManager::ReleaseAll()
{
    for (const auto& [charId, balloon] : m_balloons)
        if (balloon)
            balloon->Release();
    *this = {};
}

// Only forgets the character: its balloons are neither closed nor released here, but they no
// longer count for priorities, saving or closing.
void CBalloonManager::RemoveChar(int charId)
{
    if (m_nLatestCharId == charId)
        m_latest = nullptr;
    m_balloons.erase(charId);
    m_keptChars.erase(charId);
    PruneDead();
}

void CBalloonManager::ShowAll()
{
    for (const auto& [charId, balloon] : m_balloons)
        SetShown(balloon, true);
}

void CBalloonManager::HideAll()
{
    for (const auto& [charId, balloon] : m_balloons)
        SetShown(balloon, false);
}

// The old records go first, so nothing stale survives. With no entries at all nothing is written,
// not even the kept characters.
void CBalloonManager::Save() const
{
    g_stateMap.m_mapChild.erase(key::Balloons);
    if (m_balloons.empty())
        return;
    CMapData& records = g_stateMap.m_mapChild[key::Balloons];
    int n = 0;
    for (const auto& [charId, balloon] : m_balloons)
    {
        if (!balloon)
            continue;
        // The number goes up only for balloons other than the latest. It must leave no gaps, since
        // readers stop at the first missing number.
        CMapData& record =
            records.m_mapChild[balloon == m_latest ? balloonKey::Latest : Numbered(balloonKey::Other, n++)];
        record.m_mapInt[balloonKey::CharId] = charId;
        balloon->Save(record);
    }
    n = 0;
    for (const int charId : m_keptChars)
        records.m_mapInt[Numbered(balloonKey::KeptChar, n++)] = charId;
}

// The balloon of the record and those that are attached to it; the last of them is the latest.
void CBalloonManager::Restore(const CMapData& record)
{
    const int charId = record.GetInt(balloonKey::CharId);
    CBalloon* const balloon = RegisterObject(std::make_unique<CBalloon>(record));
    if (!balloon)
        return;
    AddBalloon(*balloon, charId);
    const int waitWord = g_nWaitWord; // the codes of these texts have done their work before
    for (int n = 0; const CMapData* const next = record.FindChild(Numbered(balloonKey::Attached, n)); ++n)
    {
        // Each new balloon becomes m_latest, so the next one is attached to it and the texts form
        // a chain, each below the one before.
        CreateAttachedBalloon(*m_latest, charId, next->GetString(balloonKey::Message),
                              next->GetInt(balloonKey::AttachedX), next->GetInt(balloonKey::AttachedY));
    }
    g_nWaitWord = waitWord;
}

bool CBalloonManager::Load()
{
    ReleaseAll();
    const CMapData* const records = g_stateMap.FindChild(key::Balloons);
    if (!records)
        return false;
    // Remembered before the restoring, because AddBalloon overwrites g_messageText with each
    // balloon.
    const TObjectPointer<CString> windowText = g_messageText;

    for (int n = 0; const CMapData* const record = records->FindChild(Numbered(balloonKey::Other, n)); ++n)
        Restore(*record);
    // Cleared so that one of the others does not pass for the latest when the records name none.
    // The latest is restored last, which leaves its text as the message.
    m_latest = nullptr;
    if (const CMapData* const record = records->FindChild(balloonKey::Latest))
        Restore(*record);
    // Must be read before CloseLatestUnlessKept is called below, which asks for it.
    m_keptChars = ReadKeptChars(*records);

    if (!m_latest || !IsMessageInBalloon())
    {
        CloseLatestUnlessKept(); // a replay of the story has turned its page
        g_messageText = windowText;
        g_messageHolder = nullptr;
    }
    return true;
}

// The tail moves on to the new balloon, so only the last of a chain points at the speaker. If no
// balloon could be made, null is returned and the source keeps its tails.
CBalloon* CreateAttachedBalloon(CBalloon& source, int charId, const std::string& text, int x, int y)
{
    CBalloon* const balloon = Attach(source, charId, text, {x, y});
    if (!balloon)
        return nullptr;
    HandOverTail(source, *balloon, charId);
    CBalloonManager::GetInstance().AddBalloon(*balloon, charId);
    return balloon;
}

void DeleteLatestBalloon()
{
    ResetMessageState();
    // Outside a replay all the records are dropped, not just the latest.
    if (!g_bStateReplay)
    {
        g_stateMap.m_mapChild.erase(key::Balloons);
        return;
    }
    CMapData* const records = g_stateMap.FindChild(key::Balloons);
    const CMapData* const latest = records ? records->FindChild(balloonKey::Latest) : nullptr;
    if (!latest)
        return;
    const int charId = latest->GetInt(balloonKey::CharId);
    if (!ReadKeptChars(*records).contains(charId))
    {
        DeleteBalloonRecords(*records, charId);
        return;
    }
    // A kept character's balloon stays but is no longer the latest: if the others are numbered 0
    // and 1, it becomes number 2.
    int n = 0;
    while (records->FindChild(Numbered(balloonKey::Other, n)))
        ++n;
    // Copied before the erase, which destroys the record that `latest` points to.
    CMapData kept = *latest;
    records->m_mapChild.erase(balloonKey::Latest);
    records->m_mapChild[Numbered(balloonKey::Other, n)] = std::move(kept);
}

std::set<int> ReadKeptChars(const CMapData& records)
{
    std::set<int> chars;
    for (int n = 0; records.m_mapInt.contains(Numbered(balloonKey::KeptChar, n)); ++n)
        chars.insert(records.GetInt(Numbered(balloonKey::KeptChar, n)));
    return chars;
}

// Takes all the others out and puts back those that stay, numbered without gaps. If 0, 1 and 2
// belong to characters 5, 7 and 5, deleting 5 leaves the record of 7 as number 0.
void DeleteBalloonRecords(CMapData& records, int charId)
{
    std::vector<CMapData> others;
    for (int n = 0; CMapData* const record = records.FindChild(Numbered(balloonKey::Other, n)); ++n)
    {
        if (record->GetInt(balloonKey::CharId) != charId)
            others.push_back(std::move(*record));
        records.m_mapChild.erase(Numbered(balloonKey::Other, n));
    }
    for (int n = 0; n < std::ssize(others); ++n)
        records.m_mapChild[Numbered(balloonKey::Other, n)] = std::move(others[n]);
    if (const CMapData* const latest = records.FindChild(balloonKey::Latest);
        latest && latest->GetInt(balloonKey::CharId) == charId)
        records.m_mapChild.erase(balloonKey::Latest);
}

void ShowBalloons(bool isShown)
{
    CBalloonManager& balloons = CBalloonManager::GetInstance();
    isShown ? balloons.ShowAll() : balloons.HideAll();
}

// While the story is replayed, or the scene is away for a load or a jump, the records are all that there is.
void CollectBalloons()
{
    if (!g_bStateReplay && g_nControllerState != ControllerState::PendingAction)
        CBalloonManager::GetInstance().Save();
}

// The records have to be dealt with before ReleaseAll, because Save reads the live balloons. In a
// replay CollectBalloons writes nothing and the records stay as they are.
void ReleaseBalloons(const SceneReset& reset)
{
    if (reset.clearRecords)
        g_stateMap.m_mapChild.erase(key::Balloons);
    else
        CollectBalloons();
    CBalloonManager::GetInstance().ReleaseAll();
    CNoticeManager::GetInstance().StopChime();
}
