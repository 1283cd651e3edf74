/*
 * Puts a unit's status on a field map as a figure that walks, plays motions, fades and is drawn.
 * The constructor loads the model and sets it on a column; after that Update moves the state
 * machine in RunState, works out the alpha and lets UpdateModel bring the model up to date. Calls
 * such as GetUp and WarpTo only set a motion or fade and a state, which RunState then follows to
 * its end. Facing is written into the shared UnitStatus, so the field state sees it too.
 */
#include "fieldmap/unit/Unit.h"

#include "base/Random.h"
#include "battle/rule/BattleRoster.h"
#include "dressup/costume/CostumeManager.h"
#include "dressup/model/DressUpMotion.h"
#include "dressup/model/DressUpUnit.h"
#include "engine/graphics/DrawMode.h"
#include "engine/platform/file/Pack.h"
#include "fieldmap/manager/FieldMapManager.h"
#include "fieldmap/map/Area.h"
#include "fieldmap/map/FieldMap.h"
#include "fieldmap/state/FieldMapData.h"
#include "fieldmap/unit/UnitLevel.h"
#include "game/party/BattleStatus.h"
#include "state/DataTables.h"
#include "ui/ScreenAccess.h"
#include "ui/Units.h"
#include "waza/unit/MekaGroupManager.h"

#include <algorithm>

using CBattleCommon::g_battleStatus;

namespace fieldmap
{
namespace
{

constexpr int kPartySpeed = 100;
constexpr int kFadeFrames = 16;
constexpr int kBlinkPeriod = 8;
constexpr int kScreenMargin = 200; // of a unit that may reach into the screen

// By CUnit::Motion: one of the model's own list, or a file.
constexpr struct
{
    // Used only where `file` is null; rows with a file hold -1.
    int number;
    const char* file;
    bool loops;
} kMotions[] = {
    {0, nullptr, true},
    {5, nullptr, true},
    {29, nullptr, true},
    {31, nullptr, false},
    {18, nullptr, false},
    {33, nullptr, false},
    {-1, "0000_0900_00000000.mot", false},
    {-1, "0000_0900_00000209.mot", false},
};
// PlayPickUpMotion begins at this time, and Update goes over to Motion::Show once kPickUpEnd is
// reached, 15 counted updates later.
constexpr int kPickUpStart = 20;
constexpr int kPickUpEnd = 35;

// Large figures are made smaller for the field, by the beginning of their file's name.
constexpr std::pair<const char*, double> kScales[] = {
    {"115", 0.65}, {"119", 0.55}, {"120", 0.6}, {"121", 0.5}, {"122", 0.6}, {"123", 0.4},
};

std::string GetModelName(const UnitStatus& status)
{
    const EnemyUnitInfoRow* info = status.GetUnitInfo();
    // The row's file counts only if the unit is in the row's own group. Otherwise a party member
    // gets the heroine's file and others get their group's, or an empty name without a group.
    if (info && info->unitGroup == status.m_nUnitGroupNo && !info->unitFile.empty())
        return info->unitFile;
    if (status.IsOfParty())
        return CCostumeManager::GetHeroineUnitFile(status.m_nEnemyNo);
    const CMekaGroup* group = FindMekaGroup(status.m_nUnitGroupNo);
    return group ? group->unitName : std::string();
}

std::uint32_t GetBlinkColor(const UnitStatus& status)
{
    const UNIQUEUNITINFO* unique = status.GetUniqueInfo();
    // Special goes before Blue, and 0 means no blinking: Draw then leaves out that pass.
    return status.IsSpecial() ? 0xFFFFFF : unique && unique->UniqueKind == UNIQUEUNITINFO::Kind::Blue ? 0x0080FF : 0;
}

int ScaleColor(std::uint32_t color, int share)
{
    // Shifts bind tighter than &, so each channel is moved down and cut to 8 bits: 0x0080FF gives
    // 0, 128 and 255. Scaling them one by one keeps a channel from spilling into its neighbour.
    return PackColor(GetShare(color >> 16 & 255, share), GetShare(color >> 8 & 255, share),
                     GetShare(color & 255, share));
}

Column* FindLastSavePoint(const CFieldMap& map)
{
    const std::vector<Column*>& columns = map.GetColumns();
    // Runs from the back of the list, so of several revealed save points the last one is found.
    const auto found = std::find_if(columns.rbegin(), columns.rend(), [](const Column* column) {
        return column->Has(ColumnFlag::SavePoint) && column->area->IsRevealed();
    });
    return found == columns.rend() ? nullptr : *found;
}

} // namespace

int GetLeaderLevel()
{
    const int heroine = GetPartyHeroine(UnitKind::Leader);
    return IsHeroine(heroine) ? g_battleStatus.heroines[heroine].level : 1;
}

CUnit::CUnit(CFieldMap& map, UnitStatusPointer status) : m_map(map), m_lpStatus(std::move(status))
{
    if (m_lpStatus->IsOfParty())
    {
        m_nPriority = IsPartner() ? DrawPriority::FieldThing : DrawPriority::FieldLeader;
        m_nSpeed = kPartySpeed;
    }
    m_nBlinkColour = GetBlinkColor(*m_lpStatus);
    m_blink.Start(CounterMode::Cycle, kBlinkPeriod, 0, kFullAlpha);
    // Has to come before KeepMotion and SetFacing, as both use the model.
    LoadModel();
    KeepMotion(Motion::Stand);
    SetFacing(IsFacingRight());

    m_lpHome = m_lpStep = &ChooseStartColumn();
    // Has to come before OpenDoorAt, which needs the column the unit stands on.
    PutOn(*m_lpHome);
    ReturnToIdle();
    OpenDoorAt(*m_pColumn, false);
    if (CheckUnitFlag())
        EnterArea();
    CreateShadow();
    RefreshLevelLabel();
}

CUnit::~CUnit() = default;

Column& CUnit::ChooseStartColumn() const
{
    CFieldMapData& data = CFieldMapData::GetInstance();
    // The place in the status wins if this map has it. Otherwise a unit with the flag starts at
    // the last revealed save point, a partner on the leader's column, and others at a spawn point
    // for their area mask. Each of these can still come out null.
    Column* column = m_map.GetColumn(m_lpStatus->m_place);
    if (!column && CheckUnitFlag())
        column = FindLastSavePoint(m_map);
    else if (const UnitStatusPointer leader = data.FindPartyStatus(UnitKind::Leader); !column && IsPartner())
        column = leader ? m_map.GetColumn(leader->m_place) : nullptr;
    else if (!column)
        column = m_map.GetColumn(data.FindSpawnPoint(m_map.GetMapNo(), m_lpStatus->m_nAreaMask));

    // Last resorts: a spawn point for mask 0, then the front column. The map must have at least
    // one column, since front() on an empty list is undefined.
    if (!column)
        column = m_map.GetColumn(data.FindSpawnPoint(m_map.GetMapNo(), 0));
    return column ? *column : *m_map.GetColumns().front();
}

void CUnit::LoadModel()
{
    const std::string name = GetModelName(*m_lpStatus);
    m_spModel = std::make_unique<CDressUpUnit>();
    m_spModel->Load(g_contentPack.get(), name);
    if (m_lpStatus->IsOfParty())
    {
        m_costume = GetCostumeManager().RegisterUnit(m_lpStatus->m_nId, *m_spModel, m_lpStatus->m_nEnemyNo);
        GetCostumeManager().ApplyCostume(*m_spModel, m_lpStatus->m_nEnemyNo);
    }
    // The prefixes all differ and are equally long, so at most one scale applies. It is set before
    // the bounds are taken below.
    for (const auto& [prefix, scale] : kScales)
        if (name.starts_with(prefix))
            m_spModel->SetMotionRange(m_spModel->GetBodyScale(), scale);

    // The figure needs a pose before it is measured, and a time of 1 makes PlayMotion update the
    // model, which 0 would not.
    PlayMotion(Motion::Stand, 1);
    const Rect bounds = m_spModel->GetBounds();
    m_nWidth = std::max(bounds.Width(), 0);
    m_nHeight = bounds.IsEmpty() ? 0 : bounds.Height();
    // Forgets the pose used for measuring; otherwise KeepMotion in the constructor would take
    // Stand as already playing and skip its random start.
    m_motion = Motion::None;
}

void CUnit::Release()
{
    // A second call must not give up the costume and the column again.
    if (IsReleased())
        return;
    GetCostumeManager().UnregisterUnit(*m_spModel);
    SetFollowed(nullptr);
    LeaveColumn();
    CFieldMapObject::Release();
}

::CUnit* CUnit::FindBattleRecord() const
{
    return CBattleCommon::FindUnit(m_lpStatus->m_nId);
}

void CUnit::RefreshLevelLabel()
{
    // The old label goes even when no new one is due, so calling this after a change of
    // hideLevelLabels also removes it.
    if (m_opLevelLabel)
        m_opLevelLabel->Release();
    if (!m_lpStatus->IsOfParty() && !IsPassive() && !g_battleStatus.hideLevelLabels)
        m_opLevelLabel = MakeChild<CUnitLevel>(*this, *this);
}

void CUnit::SetFacing(bool isRight)
{
    m_lpStatus->m_nFacing = isRight;
    // The model hears only of a real change. The constructor passes in the status's own facing to
    // bring a new model into line with it.
    if (m_spModel->GetFacing() != isRight)
        m_spModel->SetFacing(isRight);
}

const std::shared_ptr<CDressUpMotion>& CUnit::GetMotion(Motion motion)
{
    // A reference to the slot itself, so loading fills the cache and each motion's file is loaded
    // once per unit.
    std::shared_ptr<CDressUpMotion>& loaded = m_motions[static_cast<int>(motion)];
    if (!loaded)
    {
        const auto& source = kMotions[static_cast<int>(motion)];
        loaded = std::make_shared<CDressUpMotion>();
        loaded->Load(g_contentPack.get(), source.file ? source.file : m_spModel->GetMotionFileName(source.number));
    }
    return loaded;
}

void CUnit::PlayMotion(Motion motion, int time)
{
    m_motion = motion;
    m_nMotionTime = time;
    // Frames still owed to the old motion are dropped, or the new one would jump ahead by that
    // many.
    m_nMotionDebt = 0;
    m_spModel->SetMotion(GetMotion(motion), kMotions[static_cast<int>(motion)].loops);
    if (time > 0)
        m_spModel->Update(time);
}

void CUnit::KeepMotion(Motion motion)
{
    // Can be called in every update, as a motion that is already playing goes on undisturbed. A
    // random start keeps figures from moving in step, and the lower limit of 1 avoids a remainder
    // by zero for an empty motion.
    if (m_motion != motion)
        PlayMotion(motion, g_randomEngine() % std::max(GetMotion(motion)->GetLength(), 1));
}

bool CUnit::HasMotionEnded() const
{
    // Reads the cache without loading, so PlayMotion must have set the current motion first.
    return m_nMotionTime >= m_motions[static_cast<int>(m_motion)]->GetLength();
}

void CUnit::GetUp()
{
    PlayMotion(Motion::GetUp);
    m_state = State::GettingUp;
}

void CUnit::PlayPickUpMotion()
{
    PlayMotion(Motion::PickUp, kPickUpStart);
    m_state = State::Held;
}

void CUnit::FadeOut()
{
    // At the end of the fade the unit stays Held and invisible, because RunState does nothing in
    // that state; another call, such as WarpTo, has to bring it out.
    m_fade.SetRange(kFadeFrames, kFullAlpha, 0);
    m_state = State::Held;
}

void CUnit::WarpTo(Column& column)
{
    LeaveColumn();
    PutOn(column);
    // The next column, the step and the route all belong to the old place and must not lead the
    // unit on from there.
    m_lpNext = nullptr;
    m_lpStep = &column;
    if (CheckUnitFlag())
        column.area->Reveal(!column.area->IsRevealed());
    ClearRoute();
    // Fades in over 16 counted updates; RunState returns the unit to idle when the fade is at its
    // end.
    m_fade.SetRange(kFadeFrames, 0, kFullAlpha);
    m_state = State::FadingIn;
}

void CUnit::Update()
{
    m_blink.Increment();
    // Stands before the early return, because a covered field is just when the costume has to
    // become inactive.
    if (m_costume)
        m_costume->isActive = !IsFieldCovered();
    // During an encounter everyone outside the party freezes: motion, fade and state stand still,
    // and only the blink has moved on.
    if (IsFieldCovered() || (!m_lpStatus->IsOfParty() && g_fieldMapManager && g_fieldMapManager->IsInEncounter()))
        return;

    // Time owed to the model, paid in UpdateModel only near the screen. After 40 updates out of
    // range, the next one in range advances the model by 41 at once, so it is where it would have
    // been.
    ++m_nMotionDebt;
    ++m_nMotionTime;
    m_fade.Increment();
    RunState();
    // Steeper than the area's own fade: full alpha stays full, half gives 0, and less goes
    // negative, which Draw treats as invisible. A unit with the flag is not dimmed by its area.
    const int light = CheckUnitFlag() ? kFullAlpha : 2 * GetArea()->GetFadeAlpha() - kFullAlpha;
    m_nAlpha = GetShare(light, m_fade.GetValue());
    UpdateModel();
    if (m_motion == Motion::PickUp && m_nMotionTime >= kPickUpEnd)
        PlayMotion(Motion::Show);
}

void CUnit::RunState()
{
    switch (m_state)
    {
    // A waiting route only changes the state here; the first step comes with the next update.
    case State::Idle:
        if (m_route.empty())
            KeepMotion(Motion::Stand);
        else
            m_state = State::Walking;
        break;
    case State::Walking:
        Walk();
        break;
    case State::Down:
        KeepMotion(Motion::Down);
        break;
    case State::Hurt:
        if (HasMotionEnded())
            Recover();
        break;
    case State::GettingUp:
    case State::Recovering:
        if (HasMotionEnded())
            ReturnToIdle();
        break;
    case State::FadingIn:
        if (m_fade.IsAtEnd())
            ReturnToIdle();
        break;
    case State::Held:
        break;
    }
}

void CUnit::UpdateModel()
{
    const Point center = GetScreenCenter();
    const Point fromCenter{m_nX - GetScrollXClamped(true), m_nY - GetScrollYClamped(true)};
    const Point onScreen{GetShare(fromCenter.x, GetZoomX()), GetShare(fromCenter.y, GetZoomY())};
    // Distance from the middle of the view after zooming. With a centre x of 640, a unit 839 away
    // is still updated, and one 840 away only collects debt.
    if (std::abs(onScreen.x) < center.x + kScreenMargin && std::abs(onScreen.y) < center.y + kScreenMargin)
        m_spModel->Update(std::exchange(m_nMotionDebt, 0));
    if (!m_costume)
        return;
    // Kept current outside the screen too, since the costume manager's users read the position
    // from here.
    m_costume->facesRight = IsFacingRight();
    m_costume->position = GetScreenPoint(0, 0);
    m_costume->height = m_nHeight;
}

void CUnit::Draw(CSurface& target, int x, int y)
{
    if (!IsSeen() || m_nAlpha <= 0)
        return;
    const ClipToAreas clip(target, x, y, GetArea());
    const Point at = GetScreenPoint(x, y);
    const auto drawModel = [&](int shift, std::uint32_t mode, int param) {
        m_spModel->Draw(target, at.x + shift, at.y, 256, 256, 0, mode, param);
    };

    // Faint cuts only this main pass to a quarter; the passes below do not use the reduced value.
    const int alpha = m_lpStatus->m_nFlags & FieldFlag::Faint ? m_nAlpha / 4 : m_nAlpha;
    drawModel(0, alpha < kFullAlpha ? DrawMode::Alpha : DrawMode::Normal, alpha);
    if (!m_fade.IsAtEnd() && m_nAlpha > 1)
    {
        // Two green copies close in on it as it appears.
        const int shift = (kFullAlpha - m_nAlpha) * 10 / kFullAlpha;
        // The shift shrinks as alpha grows: 5 to each side at half of kFullAlpha, 0 at full. The
        // tint carries its alpha in the top byte, which is why it is limited to 255.
        for (const int side : {-1, 1})
            drawModel(side * shift, DrawMode::Tint, std::min(m_nAlpha, 255) << 24 | 0x80FF80);
    }
    if (m_nBlinkColour != 0)
        drawModel(0, DrawMode::AddTint, ScaleColor(m_nBlinkColour, m_blink.GetValue()));
}

} // namespace fieldmap
