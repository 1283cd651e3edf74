#include "battle/hud/info/ComboInfoList.h"

#include "battle/hud/info/CommandName.h"
#include "battle/shot/AttackMemory.h"
#include "battle/unit/AttackResultManager.h"
#include "battle/unit/Meka.h"
#include "engine/graphics/Surface.h"
#include "engine/graphics/sprite/Anime.h"
#include "game/party/BattleStatus.h"
#include "state/GlobalState.h"
#include "ui/ObjectManager.h"
#include "ui/SystemFonts.h"
#include "ui/TellObjects.h"
#include "ui/widgets/LabelText.h"

#include <algorithm>

using namespace hud;

std::unique_ptr<CComboInfoList> g_comboInfoList;
const GlobalState kState([] { g_comboInfoList.reset(); });

namespace
{

// Animations of the common battle sprite.
enum Anime
{
    Bars = 0, // of a command, of the total
    HitDigits = 1,
    DamageDigits = 2,
    ColumnMarks = 4,
    TotalRule = 5,
};

constexpr int kBottom = 530;
constexpr int kRowHeight = 13;
constexpr int kRowWidth = 218;
constexpr int kNameRight = 136;
constexpr int kSlideIn = 100;
constexpr int kDigitWidth = 6;
constexpr int kPlaces = 5;
constexpr int kMostShown = 99999;

} // namespace

CComboInfoParts::CComboInfoParts(int index, int y, int targetY, CMeka* unit, std::shared_ptr<AttackMemory> log)
    : m_nTargetY(targetY), m_nIndex(index), m_unit(unit), m_log(std::move(log))
{
    m_nPriority = DrawPriority::ComboLists;
    m_anime = GetCommonBattleSprite();
    m_nY = y;

    const std::optional<CommandName> name =
        index == kTotal ? CommandName{"リザルト", 0xE0A060} : FindCommandName(unit, m_log ? m_log->commandSlot : index);
    m_bHasValues = name.has_value();
    const auto [text, color] = name.value_or(CommandName{"なし", 0x606060});
    m_surface = MakeTightLabel(text, SystemFont::System09B, color);
}

void CComboInfoParts::Release()
{
    if (m_log && !IsReleased())
        RemoveAttackMemory(m_log);
    CObject::Release();
}

void CComboInfoParts::RebaseLog()
{
    m_nBaseHits = m_log ? m_log->hits : 0;
    m_nBaseDamage = m_log ? m_log->damage : 0;
}

bool CComboInfoParts::HasExpired() const
{
    return m_log && m_log->holders < 1;
}

void CComboInfoParts::ReadValues()
{
    if (m_log)
    {
        m_nHits = m_log->hits - m_nBaseHits;
        m_nDamage = m_log->damage - m_nBaseDamage;
    }
    else if (m_unit)
    {
        const CAttackResultManager& results = m_unit->GetResults();
        const CAttackResultRecord* record = results.GetRecord(m_nIndex);
        m_nHits = (record ? record->m_hits : results.m_hits).combo;
        m_nDamage = (record ? record->m_damage : results.m_damage).combo;
    }
}

void CComboInfoParts::Update()
{
    const int way = m_nTargetY - m_nY;
    m_nY += std::abs(way) > 10 ? way / 10 : std::clamp(way, -1, 1);
    if (m_bHasValues)
        ReadValues();
}

void CComboInfoParts::DrawGlyph(CSurface& target, int anime, int frame, Point at, Paint paint) const
{
    m_anime->Draw(target, m_anime->GetPatternIndex(anime, frame), at.x, at.y, paint.mode, paint.param);
}

// Right-aligned in its places.
void CComboInfoParts::DrawNumber(CSurface& target, int anime, int value, int places, Point at, Paint paint) const
{
    value = std::clamp(value, 0, kMostShown);
    do
        DrawGlyph(target, anime, value % 10, {at.x + --places * kDigitWidth, at.y + 3}, paint);
    while ((value /= 10) > 0 && places > 0);
}

// A pixel for 20 damage; after 100 pixels it goes on in another layer.
void CComboInfoParts::DrawBar(CSurface& target, Point at) const
{
    constexpr int kLayerUnits = 200;
    const int pattern = m_anime->GetPatternIndex(Bars, m_nIndex == kTotal);
    for (int units = std::min(m_nDamage, kMostShown) / 10; units > 0; units -= kLayerUnits, at = {at.x + 2, at.y + 2})
    {
        const int width = std::min(units, kLayerUnits) / 2;
        DrawSpan(*m_anime, target, pattern, at, 0, width, {DrawMode::Normal});
        if (units < kLayerUnits)
            DrawSpan(*m_anime, target, pattern, {at.x + width, at.y}, 0, 1, {DrawMode::Normal});
    }
}

int CComboInfoParts::GetAlpha() const
{
    if (m_nIndex == kTotal)
        return m_nHits > 0 ? kFullAlpha : 128;
    if (!m_unit)
        return 96;
    const int slot = m_log ? m_log->commandSlot : m_nIndex;
    const CAttackResultRecord* const record = m_unit->GetResults().GetRecord(slot);
    const bool isRunning = m_unit->IsInWaza() && m_unit->m_combat.commandSlot == slot;
    return isRunning || (record && record->m_hits.combo > 0) ? kFullAlpha : 96;
}

void CComboInfoParts::Draw(CSurface& target, int x, int y)
{
    if (!g_comboInfoList || !g_comboInfoList->m_bVisible)
        return;
    Point at{m_nX + x, m_nY + y};
    const bool isTotal = m_nIndex == kTotal;
    const Paint paint{DrawMode::Alpha, GetAlpha()};
    if (isTotal)
    {
        DrawGlyph(target, TotalRule, 0, at, {DrawMode::Normal});
        at.y += 4;
    }
    if (m_surface)
        m_surface->DrawAll(target, at.x + kNameRight - m_surface->GetWidth(), at.y, paint.mode, paint.param);
    if (!m_bHasValues)
        return;

    if (!isTotal)
        target.DrawHLine(at.x, at.x + kRowWidth - 1, at.y + kRowHeight - 1, 0xFF404040, paint.mode, paint.param);
    if (m_log)
        DrawNumber(target, HitDigits, m_nIndex + 1, 2, at, paint);
    DrawGlyph(target, ColumnMarks, 0, {at.x + 158, at.y + 5}, paint);
    DrawGlyph(target, ColumnMarks, 1, {at.x + 200, at.y + 5}, paint);
    DrawNumber(target, HitDigits, m_nHits, kPlaces, {at.x + 128, at.y}, paint);
    DrawNumber(target, DamageDigits, m_nDamage, kPlaces, {at.x + 170, at.y}, paint);
    DrawBar(target, {at.x + 220, at.y + 5});
}

void CComboInfoList::AddLine(int index, int y, int targetY, CMeka* unit, std::shared_ptr<AttackMemory> log)
{
    m_lines.emplace_back(RegisterObject(std::make_unique<CComboInfoParts>(index, y, targetY, unit, std::move(log))));
}

void CComboInfoList::Setup()
{
    Clear();
    m_nMode = CBattleCommon::g_battleStatus.comboDisplayMode;
    for (int slot = 0; m_nMode == Table && slot < CommandSlot::Count; ++slot)
    {
        const int y = kBottom - (CommandSlot::Count - slot) * kRowHeight;
        AddLine(slot, y + kSlideIn, y, GetPlayerUnit());
    }
    if (m_nMode == Table || m_nMode == Rolling)
        AddLine(CComboInfoParts::kTotal, kBottom + kSlideIn, kBottom, GetPlayerUnit());
}

void CComboInfoList::Clear()
{
    for (const auto& line : m_lines)
        Tell(&CObject::Release, line);
    m_lines.clear();
    m_nMode = Off;
    ClearAttackMemories();
}

void CComboInfoList::AddEntry(CMeka& unit, std::shared_ptr<AttackMemory> log)
{
    if (m_nMode != Rolling || !log)
        return;
    for (const auto& line : m_lines)
    {
        if (line && line->HasLog())
            line->m_nTargetY -= kRowHeight;
    }
    const int place = std::max(log->serial, 0);
    AddLine(place, kBottom, kBottom - kRowHeight, &unit, std::move(log));
}

void CComboInfoList::Update()
{
    int gap = 0;
    for (auto line = m_lines.rbegin(); line != m_lines.rend(); ++line)
    {
        if (!*line || !(*line)->HasLog())
            continue;
        if ((*line)->HasExpired())
        {
            gap += kRowHeight;
            (*line)->Release();
            continue;
        }
        (*line)->m_nTargetY += gap;
        (*line)->RebaseLog();
    }
    std::erase_if(m_lines, [](const auto& line) { return !line; });
}
