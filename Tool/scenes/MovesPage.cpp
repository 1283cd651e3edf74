/*
 * Runs moves of one group on a battle field with a heroine and two foes. The constructor loads the
 * group and its sprites before it registers the first object that plays them. Update turns keys
 * into slow motion, a new wisp or a lock caster, and then steps the field. Wisp and caster can
 * vanish in between, so their pointers are tested before use.
 */
#include "base/Format.h"
#include "battle/object/ScreenSpeed.h"
#include "battle/shot/Shot.h"
#include "battle/stage/BattleCommon.h"
#include "battle/stage/Camera.h"
#include "battle/stage/Map.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/MultiLock.h"
#include "scenes/BattleField.h"
#include "waza/asset/SpriteGroupManager.h"
#include "waza/move/WazaGroup.h"

namespace
{

// The moves of Sample/Moves/Tour.txt; their sprite group has the number of their own.
constexpr int kTour = 49;
constexpr int kWisp = 0;
constexpr int kLock = 2;

constexpr int kHeroine = 28;
constexpr int kSmallFoe = 51;
constexpr int kTallFoe = 53;
constexpr int kMiddleX = 1100;

// A flame plays the tour of the body's events on the quay. Space slows the battle down, Enter tries the multi-lock, and
// Up lets the flame begin again.
class MovesPage final : public scenes::Page
{
public:
    MovesPage()
    {
        g_wazaGroupManager->LoadGroup(kTour);
        g_spriteGroupManager->LoadSprite(kTour);

        m_heroine.Set(m_field.AddUnit(kHeroine, Side::Player, kMiddleX - 100, 270));
        m_field.AddUnit(kSmallFoe, Side::Enemy, kMiddleX - 400, 270);
        m_field.AddUnit(kTallFoe, Side::Enemy, kMiddleX + 250, 90);
        m_opCamera->LockObject(m_heroine.Get());
        m_opCamera->UpdateNow();
        StartWisp();
    }

    ~MovesPage() override { g_spriteGroupManager->ReleaseSprite(kTour); }

    void Update(const scenes::Input& input) override
    {
        if (input.IsDown(host::key::Space))
            m_lpScreenSpeed->SetChannel(SlowChannel::MoveEvent, 10, 200, 200);
        if (input.IsPressed(host::key::Up))
            StartWisp();
        if (input.IsPressed(host::key::Enter))
            StartLock();
        // The caster was there at the last check and is gone now, so the locks are let go once.
        // The flag is needed because an empty pointer alone could also mean that no lock was ever
        // started.
        if (m_isLocking && !m_caster)
            FindMultiLock(*m_heroine)->ReleaseLocks();
        // Noted before the field moves on: a caster that ends in this step is noticed in the next
        // Update.
        m_isLocking = static_cast<bool>(m_caster);
        m_field.Update();
    }

    void Draw(scenes::Canvas& canvas) override
    {
        m_field.Draw(
            canvas, !m_wisp ? ""
                            : Format("%s  ブロック %d  HP %d    Space:スロー  Enter:マルチロック  ↑:はじめから",
                                     m_wisp->GetWazaName().c_str(), m_wisp->m_move.running.block, m_wisp->m_combat.hp));
    }

private:
    void StartWisp()
    {
        // The old wisp has to go first, since m_wisp is about to point at the new one.
        if (m_wisp)
            m_wisp->Release();
        CBattleObjectParam param;
        param.moveGroup = kTour;
        param.move = kWisp;
        // At x = 840, between the small foe at 700 and the heroine at 1000.
        param.position = {kMiddleX - 260, GetFloorHeight(), 0};
        param.direction = kFaceRight;
        param.hp = 100;
        m_wisp.Set(CBattleCommon::RegisterBattleObject(std::make_unique<CBattleObject>(param), param, false));
    }

    void StartLock()
    {
        CBattleObjectParam param;
        param.parent = m_heroine.Get();
        param.moveGroup = kTour;
        param.move = kLock;
        m_caster.Set(CBattleCommon::RegisterBattleObject(std::make_unique<CTama>(param, Side::Player), param, false));
    }

    scenes::BattleField m_field;
    BattleObjectPointer m_heroine;
    BattleObjectPointer m_wisp;
    BattleObjectPointer m_caster;
    bool m_isLocking = false;
};

const scenes::PageEntry<MovesPage> entry("moves", "技で動く物");

} // namespace
