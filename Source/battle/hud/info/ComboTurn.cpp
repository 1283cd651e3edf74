#include "battle/hud/info/ComboTurn.h"

#include "battle/hud/HudKit.h"
#include "battle/hud/info/CommandName.h"
#include "battle/rule/BattleEventManager.h"
#include "battle/stage/BattleSE.h"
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

std::unique_ptr<CComboTurn> g_comboTurn;
const GlobalState kState([] { g_comboTurn.reset(); });

namespace
{

// Animations of the common battle sprite.
enum Anime
{
    Digits = 3,
    Overlays = 6, // 1 matched, 2 missed
    MissMark = 8,
    Plates = 9,
    Arrow = 10,
};

constexpr int kMoveFrames = 20;
constexpr int kPulsePeriod = 30;
constexpr int kFailSoundGroup = 36;
constexpr int kFailSound = 25;

bool IsTrialShown()
{
    return g_comboTurn && g_comboTurn->m_bVisible;
}

int GetPlateFrame(int slot)
{
    return slot == 19 ? 3 : std::min(slot / 4, 4);
}

} // namespace

CComboTurnParts::CComboTurnParts(int position, int slot, int x, int y) : m_nPosition(position), m_nSlot(slot)
{
    m_nPriority = DrawPriority::ComboLists;
    m_anime = GetCommonBattleSprite();
    SetPos(x, y);
    if (const std::optional<CommandName> name = FindCommandName(GetPlayerUnit(), slot))
        m_surface = MakeTightLabel(name->text, SystemFont::System10B, name->color);
    m_slide.Start(CounterMode::Decelerate, kMoveFrames, kSlideWay, 0);
}

void CComboTurnParts::SetMatched()
{
    m_state = State::Matched;
    m_counter = MakePulse(kPulsePeriod, 128, 224);
}

void CComboTurnParts::SetMissed()
{
    m_state = State::Missed;
    m_counter.SetRange(10, 128, 160);
}

void CComboTurnParts::SetCompleted()
{
    m_state = State::Completed;
    m_counter.Start(CounterMode::Accelerate, 100, 255, 192);
}

void CComboTurnParts::SlideOut()
{
    m_slide.Start(CounterMode::Accelerate, kMoveFrames, 0, kSlideWay);
    m_bLeaving = true;
}

void CComboTurnParts::Update()
{
    m_slide.Increment();
    m_counter.Increment();
    if (m_bLeaving && m_slide.IsAtEnd())
        Release();
}

void CComboTurnParts::Draw(CSurface& target, int x, int y)
{
    if (!IsTrialShown())
        return;
    const Point at{m_nX + x + m_slide.GetValue(), m_nY + y};
    const auto draw = [&](int anime, int frame, Point offset, Paint paint = {DrawMode::Normal}) {
        m_anime->Draw(target, m_anime->GetPatternIndex(anime, frame), at.x + offset.x, at.y + offset.y, paint.mode,
                      paint.param);
    };
    const int number = m_nPosition + 1;
    draw(Plates, GetPlateFrame(m_nSlot), {});
    if (number >= 10)
        draw(Digits, number / 10 % 10, {154, 3});
    draw(Digits, number % 10, {160, 3});

    const int light = m_counter.GetValue();
    if (m_state == State::Completed)
        draw(Overlays, 1, {1, 1}, {DrawMode::AddTint, light << 16 | light << 8});
    else if (m_state != State::Waiting)
        draw(Overlays, m_state == State::Matched ? 1 : 2, {1, 1}, {DrawMode::Add, light});
    if (m_surface)
        m_surface->DrawAll(target, at.x + 12, at.y);
    if (m_state == State::Missed)
        draw(MissMark, 0, {90, 7});
}

CComboTurnArrow::CComboTurnArrow(int x, int y)
{
    m_nPriority = DrawPriority::ComboLists;
    m_anime = GetCommonBattleSprite();
    SetPos(x, y);
}

void CComboTurnArrow::SetNext()
{
    m_state = State::Next;
    m_bob = MakePulse(kPulsePeriod, -2, 2);
    m_counter = MakePulse(kPulsePeriod, 0, 64);
}

void CComboTurnArrow::SetStopped()
{
    m_state = State::Stopped;
    m_bob.SetValue(0);
    m_counter.SetValue(0);
}

void CComboTurnArrow::SetCompleted()
{
    m_state = State::Completed;
    m_bob.SetValue(0);
    m_counter.Start(CounterMode::Accelerate, kMoveFrames, 255, 0);
}

void CComboTurnArrow::Update()
{
    m_bob.Increment();
    m_counter.Increment();
}

void CComboTurnArrow::Draw(CSurface& target, int x, int y)
{
    if (IsTrialShown())
    {
        m_anime->Draw(target, m_anime->GetPatternIndex(Arrow, 0), m_nX + x, m_nY + y + m_bob.GetValue(),
                      m_state == State::Completed ? DrawMode::Add : DrawMode::Light, m_counter.GetValue());
    }
}

void CComboTurn::BuildDisplay()
{
    if (m_moves.empty())
        return;
    ReleaseAll();
    const int spacing = std::min(436 / static_cast<int>(m_moves.size()), 64);
    for (int i = 0; i < std::ssize(m_moves); ++i)
    {
        const int y = 72 + i * spacing;
        m_parts.emplace_back(RegisterObject(std::make_unique<CComboTurnParts>(i, m_moves[i], 611, y)));
        if (i > 0)
            m_arrows.emplace_back(RegisterObject(std::make_unique<CComboTurnArrow>(700, y - spacing / 2 + 4)));
    }
    m_moves.clear();
    m_outcome = Outcome::Running;
}

void CComboTurn::ReleaseAll()
{
    for (const auto& part : m_parts)
        Tell(&CObject::Release, part);
    for (const auto& arrow : m_arrows)
        Tell(&CObject::Release, arrow);
    m_parts.clear();
    m_arrows.clear();
}

CComboTurnParts* CComboTurn::FindPending(int slot) const
{
    const auto part = std::ranges::find_if(m_parts, [slot](const auto& plate) {
        return plate && plate->GetState() == CComboTurnParts::State::Waiting && plate->GetSlot() == slot;
    });
    return part != m_parts.end() ? part->Get() : nullptr;
}

bool CComboTurn::Check(int index, int slot)
{
    BuildDisplay();
    if (m_outcome != Outcome::Running || index < 0 || index >= std::ssize(m_parts) || !m_parts[index])
        return false;
    if (m_parts[index]->GetSlot() != slot)
    {
        Fail(index, slot);
        return false;
    }
    m_parts[index]->SetMatched();
    if (index + 1 == std::ssize(m_parts))
        Complete();
    else if (m_arrows[index])
        m_arrows[index]->SetNext();
    return true;
}

void CComboTurn::Complete()
{
    for (const auto& part : m_parts)
    {
        if (part)
            part->SetCompleted();
    }
    for (const auto& arrow : m_arrows)
    {
        if (arrow)
            arrow->SetCompleted();
    }
    m_outcome = Outcome::Completed;
    ReportBattleCondition(BattleCondition::ComboTrialDone);
}

void CComboTurn::Fail(int index, int slot)
{
    if (CComboTurnParts* tooEarly = FindPending(slot))
        tooEarly->SetMissed();
    if (index < std::ssize(m_arrows) && m_arrows[index])
        m_arrows[index]->SetStopped();
    m_outcome = Outcome::Failed;
    CBattleCommon::PlayBattleSe(nullptr, kFailSoundGroup, kFailSound);
}
