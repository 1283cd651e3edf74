/*
 * Puts a heroine and a foe on a battlefield and lets keys set off the effects of the stage. The
 * constructor readies the party's status, adds both units, begins the battle and makes the trail
 * of the sword. Each update turns keys into the game's own input bits, starts effects, foes or a
 * swing, and only then runs a frame of the field, so a key already counts in the frame in which it
 * is pressed.
 */
#include "battle/mode/BattleSetup.h"
#include "battle/object/BattleMath.h"
#include "battle/rule/EncountManager.h"
#include "battle/stage/BattleScreen.h"
#include "battle/stage/Map.h"
#include "battle/stage/ScreenEffectManager.h"
#include "battle/stage/SlashEffect.h"
#include "battle/stage/Team.h"
#include "battle/unit/Meka.h"
#include "battle/unit/Unit.h"
#include "game/party/BattleStatus.h"
#include "scenes/BattleField.h"
#include "state/BattleScene.h"
#include "state/InputState.h"
#include "ui/ObjectManager.h"

#include <cmath>

namespace
{

constexpr int kHeroine = 28;
constexpr int kSmallFoe = 51;
// A swing adds a blade for each step from 0 to 12, so thirteen in all.
constexpr int kSwingFrames = 12;

// A fight on the quay in which nobody attacks, for what the stage can show.
class BattlePage final : public scenes::Page
{
public:
    BattlePage()
    {
        // The status is set up before the units are made and before the leader's record is
        // applied.
        CBattleCommon::g_battleStatus.Initialize(false);
        CBattleCommon::g_battleStatus.RecalcAllHeroines();
        CBattleCommon::g_battleStatus.battleLeader = 0;
        CBattleCommon::g_battleStatus.screenEffects = 1;
        m_field.AddUnit(kHeroine, Side::Player, 1100, 270)->GetRecord().ApplyAsLeader(0);
        m_field.AddUnit(kSmallFoe, Side::Enemy, 1400, 90);
        BeginBattle(BattleMode::Adventure, -1);
        m_trail = RegisterObject(std::make_unique<CSpmSlashEffect>("Zangeki.spm", 10));
        // Takes its priority from the player's unit, so that unit must exist by now.
        m_trail->m_nPriority = GetPlayerUnit()->m_nPriority;
        m_trail->Show();
    }

    void Update(const scenes::Input& input) override
    {
        using namespace host::key;
        // `trigger` holds only the bits that are new in this frame, so it must be worked out
        // before `held` is overwritten. With D kept down, Right is in it for the first frame and
        // no longer in the second.
        const std::uint32_t held = (input.IsDown(A) ? InputBit::Left : 0u) | (input.IsDown(D) ? InputBit::Right : 0u) |
                                   (input.IsDown(W) ? InputBit::Up : 0u);
        g_inputState.trigger[0] = held & ~g_inputState.held[0];
        g_inputState.held[0] = held;

        ChooseEffect(input);
        if (input.IsPressed(Space))
            DropFoe();
        // Swing starts at once in the same update. Pressing the key in the middle of a swing
        // begins it again.
        if (input.IsPressed(Digit6))
            m_nSwingFrame = 0;
        Swing();
        // Set before each frame of the game, so nobody attacks even if something has switched it
        // on meanwhile.
        g_cpuAttackEnabled = false;
        m_field.Update();
    }

    void Draw(scenes::Canvas& canvas) override
    {
        m_field.Draw(canvas,
                     "A D W:動く  Space:敵  1:速さ  2 3:炎  4:爆発  0:止める  5:カットイン  6:剣の跡  7:ズーム");
    }

private:
    void ChooseEffect(const scenes::Input& input)
    {
        CScreenEffectManager& effects = *m_opScreenEffectManager;
        using namespace host::key;
        // The keys 0 to 4 first stop whatever runs, so speed, flame and explosion replace each
        // other and 0 just stops them. Cut-ins and zoom leave them alone.
        if (input.IsPressed(Digit0) || input.IsPressed(Digit1) || input.IsPressed(Digit2) || input.IsPressed(Digit3) ||
            input.IsPressed(Digit4))
        {
            effects.StopSpeed();
            effects.StopFlame();
            effects.StopExplosion();
        }
        if (input.IsPressed(Digit1))
            effects.StartSpeed(0x600, 60);
        // Both keys start the flame; its first argument is false for 2 and true for 3.
        if (input.IsPressed(Digit2) || input.IsPressed(Digit3))
            effects.StartFlame(input.IsPressed(Digit3), 0, 6, 10);
        if (input.IsPressed(Digit4))
            effects.StartExplosion(12);
        if (input.IsPressed(Digit5))
        {
            // The counter goes up twice per press: heroines 0 and 1, then 2 and 3, starting over
            // at kHeroineCount.
            effects.StartCutIn(0, m_nCutIns++ % kHeroineCount);
            effects.StartCutIn(1, m_nCutIns++ % kHeroineCount);
        }
        if (input.IsPressed(Digit7))
            CBattleCommon::StartCameraZoom(60, 384, 256);
    }

    static void DropFoe()
    {
        // Heights grow upwards here, so the foe starts 400 above the floor.
        constexpr int kHeight = 400;
        m_lpEncountManager->AddUnit(20, 0, Side::Enemy, kSmallFoe, CUnit::kRelativeTension, 100, 0,
                                    GetFloorHeight() + kHeight, -1, false, false);
    }

    // From above her head to the floor in front of her.
    void Swing()
    {
        constexpr int kShoulder = 70;
        constexpr int kBlade = 170;
        if (m_nSwingFrame == 0)
            m_trail->Restart();
        // After the last step the frame stays at 13, which means idle. The member also starts
        // there, so no trail appears before the first swing.
        if (m_nSwingFrame > kSwingFrames)
            return;
        const CMeka& unit = *GetPlayerUnit();
        // The angle is in radians, with 0 straight up, and goes from -0.6 to 2.0. At first the tip
        // is 95 behind the shoulder and 140 above it; at the end it is 154 in front and 70 below,
        // level with the unit's own height.
        const double angle = -0.6 + 2.6 * m_nSwingFrame++ / kSwingFrames;
        const int side = IsFacingRight(unit.GetDirection()) ? 1 : -1;
        // The unit's height grows upwards while the trail's y grows downwards, hence the minus. It
        // is read anew each step, so the swing follows a moving unit.
        const Point root{unit.m_nX, -unit.m_nY - kShoulder};
        m_trail->AddBlade(root.x, root.y, root.x + side * static_cast<int>(kBlade * std::sin(angle)),
                          root.y - static_cast<int>(kBlade * std::cos(angle)), 40);
    }

    // Must stay the first member: its constructor makes the global managers that the page's
    // constructor uses, and they outlive m_trail.
    scenes::BattleField m_field;
    TObjectPointer<CSpmSlashEffect> m_trail;
    int m_nSwingFrame = kSwingFrames + 1;
    int m_nCutIns = 0;
};

const scenes::PageEntry<BattlePage> entry("battle", "戦いの舞台");

} // namespace
