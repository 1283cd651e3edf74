/*
 * Keeps the talks that a free walk can start and decides which of them begins. Talk areas go by
 * the player's position alone, while a mob must be the nearest one in front of her and needs the
 * decide key as well. Both ways end in MOBTALK::Start, which loads the script, hands it the number
 * and sets the main script running. The two tables are globals reached through getters, and a load
 * that fails leaves the table concerned empty.
 */
#include "fieldmap/talk/MobTalk.h"

#include "dressup/costume/CostumeManager.h"
#include "engine/platform/file/File.h"
#include "engine/script/Script.h"
#include "fieldmap/talk/MobTalkableIcon.h"
#include "game/GameManager.h"
#include "state/ControllerState.h"
#include "state/GlobalState.h"
#include "state/InputState.h"
#include "ui/ObjectManager.h"

#include <algorithm>

namespace
{

constexpr int kReach = 150;

CMobTalkIconManager g_mobState;
CTalkAreaTable g_talkAreas;
const GlobalState kState([] {
    g_mobState = {};
    g_talkAreas = {};
});

void WriteTalk(CFile& file, const MOBTALK& talk)
{
    file.WriteInt(talk.m_nEntryNo);
    file.WriteString(talk.m_strScript);
}

MOBTALK ReadTalk(CFile& file)
{
    // Braces evaluate from left to right, so the number is read before the string, as WriteTalk
    // wrote them.
    return {file.ReadInt(), file.GetString()};
}

} // namespace

CMobTalkIconManager& GetFieldMobState()
{
    return g_mobState;
}

CTalkAreaTable& GetFieldTalkAreas()
{
    return g_talkAreas;
}

bool MOBTALK::Start(int number)
{
    // After one failure the short circuit skips the loading. The flag is not saved, so a talk that
    // is added or loaded anew gets another attempt.
    m_hasFailed = m_hasFailed || !GetGameManager().LoadScript(m_strScript, m_nEntryNo);
    if (m_hasFailed)
        return false;
    CallParameters values;
    // Every value but the first is marked as omitted, so nothing undefined reaches the script.
    values.fill(kOmittedParameter);
    values[0] = number;
    g_mainScript->SetCallParameters(m_nEntryNo, values);
    g_nWaitWord = WaitWord::Run;
    return true;
}

void CMobTalkIconManager::SetMobState(int mobId, int kind)
{
    m_mobKinds[mobId] = kind;
    ShowMobIcon(mobId, kind);
}

void CMobTalkIconManager::ShowMobIcon(int mobId, int kind)
{
    if (mobId < 0 || kind == 0)
        return;
    TObjectPointer<CMobTalkableIcon>& icon = m_mobIcons[mobId];
    // A sign is made when first needed and used again later, since closing it does not take it out
    // of the map.
    if (!icon)
        icon = RegisterObject(std::make_unique<CMobTalkableIcon>(false));
    if (icon)
        icon->SetState(mobId, kind);
}

void CMobTalkIconManager::RefreshMobIcons()
{
    for (const auto& [mobId, kind] : m_mobKinds)
        ShowMobIcon(mobId, kind);
}

void CMobTalkIconManager::SetTalkIcon(int mobId, int kind)
{
    // Closing an icon that was never made creates nothing.
    if (!m_opTalkIcon && mobId >= 0)
        m_opTalkIcon = RegisterObject(std::make_unique<CMobTalkableIcon>(true));
    if (m_opTalkIcon)
        m_opTalkIcon->SetState(mobId, kind);
}

void CMobTalkIconManager::SetIconState(int mobId, int kind)
{
    SetTalkIcon(mobId, kind);
    RefreshMobIcons();
}

void CMobTalkIconManager::HideAllIcons()
{
    SetTalkIcon(-1, 0);
    HideMobIcons();
}

void CMobTalkIconManager::HideMobIcons()
{
    // The signs are closed but stay in the map, and the kinds are untouched, so RefreshMobIcons
    // can show them again.
    for (const auto& [mobId, icon] : m_mobIcons)
        if (icon)
            icon->Close();
}

int CMobTalkIconManager::GetTalkTarget() const
{
    return m_opTalkIcon ? m_opTalkIcon->GetMobId() : -1;
}

void CMobTalkIconManager::AddTalk(int mobId, const std::string& script, int entryNo)
{
    m_talks[mobId] = {entryNo, script};
}

void CMobTalkIconManager::RemoveMob(int mobId)
{
    m_mobKinds.erase(mobId);
    m_talks.erase(mobId);
    // The entry leaves the map before its sign is released, so the map holds no pointer to a
    // released sign.
    if (const auto sign = m_mobIcons.extract(mobId); sign && sign.mapped())
        sign.mapped()->Release();
}

void CMobTalkIconManager::Clear()
{
    m_mobKinds.clear();
    m_talks.clear();
    SetTalkIcon(-1, 0);
    // RemoveMob erases the entry it is given, so the loop takes the first one anew each time
    // instead of keeping an iterator that the erasing would invalidate.
    while (!m_mobIcons.empty())
        RemoveMob(m_mobIcons.begin()->first);
}

// Of two that are as near, the lower id. One who is not on the map counts as standing at its left end.
std::optional<int> CMobTalkIconManager::FindMobInReach(int x, bool isFacingLeft) const
{
    std::optional<int> nearest;
    // One more than the reach, because the test below rejects equal distances: a mob 150 away is
    // still found, one at 151 is not.
    int least = kReach + 1;
    for (const auto& [mobId, talk] : m_talks)
    {
        const int mobX = GetFieldUnitScreenPos(mobId).x;
        // Measured in the direction she faces. At x 400 facing left, a mob at 300 gives 100, while
        // one at 450 gives -50 and is passed over as behind her.
        const int distance = isFacingLeft ? x - mobX : mobX - x;
        if (talk.m_nEntryNo < 0 || talk.m_hasFailed || distance < 0 || distance >= least)
            continue;
        nearest = mobId;
        least = distance;
    }
    return nearest;
}

bool CMobTalkIconManager::CheckTalk(int x, bool isFacingLeft)
{
    const std::optional<int> mobId = FindMobInReach(x, isFacingLeft);
    if (!mobId || !g_inputState.IsTriggered(InputBit::Decide))
    {
        // For a mob with a talk but no stored kind, the lookup adds kind 0, so the talk icon shows
        // CMobTalkableIcon::Talk and the new entry goes into later saves.
        SetTalkIcon(mobId.value_or(-1), mobId ? m_mobKinds[*mobId] : 0);
        return false;
    }
    // A failure marks the talk, so from the next call on FindMobInReach skips this mob and may
    // find one farther away.
    if (!m_talks[*mobId].Start(*mobId))
        return false;
    HideAllIcons();
    return true;
}

void CMobTalkIconManager::Save(CFile& file) const
{
    file.WriteInt(static_cast<int>(m_mobKinds.size()));
    for (const auto& [mobId, kind] : m_mobKinds)
    {
        file.WriteInt(mobId);
        file.WriteInt(kind);
    }
    file.WriteInt(static_cast<int>(m_talks.size()));
    for (const auto& [mobId, talk] : m_talks)
    {
        file.WriteInt(mobId);
        WriteTalk(file, talk);
    }
}

bool CMobTalkIconManager::Load(CFile& file)
{
    Clear();
    for (std::uint32_t count = file.ReadCount(8); count > 0; --count)
    {
        // Read on its own line first, because the order in which a call evaluates its arguments is
        // not fixed.
        const int mobId = file.ReadInt();
        // Going through SetMobState creates the signs again along with the kinds.
        SetMobState(mobId, file.ReadInt());
    }
    for (std::uint32_t count = file.ReadCount(9); count > 0; --count)
    {
        const int mobId = file.ReadInt();
        m_talks[mobId] = ReadTalk(file);
    }
    // Entries read before the failure are dropped too, so a partly read list is not kept.
    if (file.HasFailed())
        Clear();
    return !file.HasFailed();
}

void CTalkAreaTable::Add(int number, int x1, int x2, const std::string& script, int entryNo)
{
    // The ends may come in either order: 300 and 100 are stored as 100 to 300. A number already in
    // use gets the new area in place of the old one.
    m_areas[number] = {std::min(x1, x2), std::max(x1, x2), {entryNo, script}};
}

bool CTalkAreaTable::TryTalk(int x)
{
    // Where areas overlap, the lowest number goes first; if its script cannot be loaded, the next
    // area that holds x gets its turn.
    for (auto& [number, area] : m_areas)
        if (x >= area.m_nLeft && x <= area.m_nRight && area.m_talk.Start(number))
            return true;
    return false;
}

void CTalkAreaTable::Save(CFile& file) const
{
    file.WriteInt(static_cast<int>(m_areas.size()));
    for (const auto& [number, area] : m_areas)
    {
        for (const int value : {number, area.m_nLeft, area.m_nRight})
            file.WriteInt(value);
        WriteTalk(file, area.m_talk);
    }
}

bool CTalkAreaTable::Load(CFile& file)
{
    Clear();
    for (std::uint32_t count = file.ReadCount(17); count > 0; --count)
    {
        // The braces fix the order of the three reads, which must match Save.
        const int values[] = {file.ReadInt(), file.ReadInt(), file.ReadInt()};
        const MOBTALK talk = ReadTalk(file);
        Add(values[0], values[1], values[2], talk.m_strScript, talk.m_nEntryNo);
    }
    if (file.HasFailed())
        Clear();
    return !file.HasFailed();
}
