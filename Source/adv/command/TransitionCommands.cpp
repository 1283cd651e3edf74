/*
 * Runs the transitions that reveal or cover the screen, and clears the scene. Reveal and Cover
 * turn each row of the command table into its own instance of RunTransition, which gets number,
 * resulting screen, start function and type at compile time. RunTransition first records how the
 * screen will look, so that a load can restore it, and then starts the transition or puts the
 * command off until the running one has ended. Every wait here is for the same screen effect, so
 * WaitScreenEffect can catch up on one that was started with goOn.
 */
#include "adv/command/SceneCommands.h"

#include "adv/command/CommandShape.h"
#include "engine/platform/file/MapData.h"
#include "engine/script/CommandTable.h"
#include "game/GameManager.h"
#include "game/ScriptWait.h"
#include "game/party/BattleStatus.h"
#include "state/BattleScene.h"
#include "state/ControllerState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "state/SystemData.h"
#include "ui/Transition.h"
#include "ui/Transitions.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>

namespace
{

// What a transition leaves on the screen.
enum class Screen
{
    // Reveal always records this one; Cover names one of the two colours.
    Scene,
    Black,
    White,
};

// On whatever plane.
bool HasPicture()
{
    // Records lie two levels down, by plane and then by number. A plane whose last record has gone
    // may still be there as an empty map, so the planes themselves prove nothing.
    const auto hasAny = [](const char* kind) {
        const CMapData* const planes = g_stateMap.FindChild(kind);
        return planes && std::ranges::any_of(planes->m_mapChild,
                                             [](const auto& records) { return !records.second.m_mapChild.empty(); });
    };
    const CMapData* const visuals = g_stateMap.FindChild(key::Visuals);
    // An entry for a plane's visual is not enough; HasVisualCg has to confirm the picture. It
    // wants the plane as a number, while the key is text, so "2" becomes 2.
    return hasAny(key::Stands) || hasAny(key::Objects) || hasAny(key::ObjectGroups) ||
           (visuals && std::ranges::any_of(visuals->m_mapChild, [](const auto& plane) {
                return HasVisualCg(std::atoi(plane.first.c_str()));
            }));
}

// A loaded scene is covered when this one was. Without anything to show, a covered screen stays so.
void RecordScreen(Screen screen)
{
    // A cover is recorded whatever the scene holds.
    if (screen != Screen::Scene)
    {
        g_stateMap.m_mapInt[key::FillDrawn] = 1;
        g_stateMap.m_mapInt[key::FillColor] = screen == Screen::White ? 0xFFFFFF : 0;
    }
    else if (HasPicture() || g_battleScene.hasMap || CBattleCommon::g_battleStatus.fieldMap >= 0)
    {
        // The fill goes only when a picture, a battle map or a field map is there to be seen. The
        // colour stays in the state, but no longer counts.
        g_stateMap.m_mapInt[key::FillDrawn] = 0;
    }
}

// The older commands begin at once and end a running transition, the others let it finish.
constexpr bool LetsOthersFinish(int id)
{
    // So 132, 139 and everything from 143 on wait their turn, while 126 to 131, 133 to 138 and 140
    // to 142 start at once.
    return id == 132 || id == 139 || id >= 143;
}

// `Start` with its type, the command's numbers and "can be skipped".
template <int Id, Screen After, auto Start, int... Type>
void RunTransition(CScript& script, ArgumentsOf<Start, sizeof...(Type), 1> numbers, bool goOn)
{
    // Recorded before the check for a replay, which needs just this. A command that is tried again
    // records the same screen once more, which does no harm.
    RecordScreen(After);
    if (g_bStateReplay)
        return;
    // With a transition still running, the command is not started but called again after the wait.
    // That wait begins even if goOn is set, as otherwise the script would run past a transition
    // that never started. If nothing is in the way, the start function gets type, numbers and
    // true: StartPlainFade with type 0 and time 50 is called as (0, 50, true).
    const bool comesAgain = LetsOthersFinish(Id) && g_activeTransition;
    if (comesAgain)
        script.RetryCommand();
    else
        std::apply(Start, std::tuple_cat(std::tuple(Type...), numbers, std::tuple(true)));
    if (comesAgain || !goOn)
        BeginWait(WaitWord::Effect, EffectWait::Transition);
}

// The type may be missing, since most cross fades have none; then the call begins with the
// command's own numbers.
template <int Id, auto Start, int... Type>
ScriptCommand Reveal()
{
    return {Id, RunTransition<Id, Screen::Scene, Start, Type...>};
}

// The type has to fit After, because RecordScreen does not look at it. A white fade recorded as
// Black would come back black after a load.
template <int Id, Screen After, auto Start, int Type>
ScriptCommand Cover()
{
    return {Id, RunTransition<Id, After, Start, Type>};
}

// Fades whose picture keeps its angle, or its size too.

void StartZoomFade(int type, int time, int zoomX, int zoomY, int centerX, int centerY, bool isSkippable)
{
    // The 0 is the angle.
    StartFade(type, time, 0, zoomX, zoomY, centerX, centerY, isSkippable);
}

void StartPlainFade(int type, int time, bool isSkippable)
{
    // A zoom of 100 around the middle of the base screen leaves the picture as it is.
    StartZoomFade(type, time, 100, 100, g_nBaseScreenWidth / 2, g_nBaseScreenHeight / 2, isSkippable);
}

void StartZoomCrossFade(int time, int outZoomX, int outZoomY, int outCenterX, int outCenterY, int inZoomX, int inZoomY,
                        int inCenterX, int inCenterY, bool isSkippable)
{
    // There are two angles, one for the outgoing and one for the incoming picture, and both are 0.
    StartCrossFade(time, 0, outZoomX, outZoomY, outCenterX, outCenterY, 0, inZoomX, inZoomY, inCenterX, inCenterY,
                   isSkippable);
}

void StartPlainCrossFade(int time, bool isSkippable)
{
    const int x = g_nBaseScreenWidth / 2;
    const int y = g_nBaseScreenHeight / 2;
    StartZoomCrossFade(time, 100, 100, x, y, 100, 100, x, y, isSkippable);
}

void ClearScene(int time, bool goOn)
{
    // No screen is recorded here, as clearRecords empties the scene's records. The wait is the one
    // for transitions, so the script goes on when the clearing has faded out.
    GetGameManager().ResetScene({.duration = time, .fadeSounds = true, .clearRecords = true, .releaseField = true});
    if (!goOn)
        BeginWait(WaitWord::Effect, EffectWait::Transition);
}

void WaitScreenEffect()
{
    BeginWait(WaitWord::Effect, EffectWait::Transition);
}

} // namespace

// Types are numbered by each start function for itself: for most fades 2 covers in black and 3 in
// white, but StartTurnFade uses 3 and 1 for black, and 2 reveals. A new row therefore has to
// follow its own start function, and its number decides through LetsOthersFinish whether it waits
// for a running transition.
void AddTransitionCommands()
{
    using enum Screen;
    AddCommands({
        Reveal<126, StartPlainFade, 0>(),
        Cover<127, Black, StartPlainFade, 2>(),
        Reveal<128, StartPlainFade, 1>(),
        Cover<129, White, StartPlainFade, 3>(),
        Reveal<130, StartPlainFade, 4>(),
        Cover<131, White, StartPlainFade, 5>(),
        Reveal<132, StartPlainCrossFade>(),
        Reveal<133, StartZoomFade, 0>(),
        Cover<134, Black, StartZoomFade, 2>(),
        Reveal<135, StartZoomFade, 1>(),
        Cover<136, White, StartZoomFade, 3>(),
        Reveal<137, StartZoomFade, 4>(),
        Cover<138, White, StartZoomFade, 5>(),
        Reveal<139, StartZoomCrossFade>(),
        Reveal<140, StartFade, 0>(),
        Cover<141, Black, StartFade, 2>(),
        Reveal<142, StartFade, 1>(),
        Cover<143, White, StartFade, 3>(),
        Reveal<144, StartFade, 4>(),
        Cover<145, White, StartFade, 5>(),
        Reveal<146, StartCrossFade>(),
        Reveal<147, StartMosaicFade, 0>(),
        Cover<148, Black, StartMosaicFade, 2>(),
        Reveal<149, StartMosaicFade, 1>(),
        Cover<150, White, StartMosaicFade, 3>(),
        Reveal<151, StartMosaicFade, 4>(),
        Cover<152, White, StartMosaicFade, 5>(),
        Reveal<153, StartMosaicCrossFade>(),
        Reveal<154, StartScrollFade, 0>(),
        Cover<155, Black, StartScrollFade, 2>(),
        Reveal<156, StartScrollFade, 1>(),
        Cover<157, White, StartScrollFade, 3>(),
        Reveal<158, StartScrollFade, 4>(),
        Cover<159, White, StartScrollFade, 5>(),
        Reveal<160, StartScrollCrossFade, 1>(),
        Reveal<161, StartScrollFade, 6>(),
        Cover<162, White, StartScrollFade, 7>(),
        Reveal<163, StartScrollCrossFade, 0>(),
        Reveal<164, StartCurtainFade, 0>(),
        Cover<165, Black, StartCurtainFade, 2>(),
        Reveal<166, StartRuleFade, 0>(),
        Cover<167, Black, StartRuleFade, 2>(),
        Reveal<168, StartRuleFade, 1>(),
        Cover<169, White, StartRuleFade, 3>(),
        Reveal<170, StartRuleCrossFade>(),
        Reveal<171, StartTurnFade, 0>(),
        Cover<172, Black, StartTurnFade, 3>(),
        Reveal<173, StartTurnFade, 2>(),
        Cover<174, Black, StartTurnFade, 1>(),
        Reveal<175, StartWaveFade, 0>(),
        Cover<176, Black, StartWaveFade, 2>(),
        Reveal<177, StartWaveFade, 1>(),
        Cover<178, White, StartWaveFade, 3>(),
        Reveal<179, StartWaveCrossFade>(),
        {180, ClearScene},
        {181, WaitScreenEffect},
    });
}
