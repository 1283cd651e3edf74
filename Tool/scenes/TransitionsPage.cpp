/*
 * Plays a list of screen transitions in a loop on a Stage, with the name of the current one as
 * caption. Update waits until no transition is active and a short pause has passed, or until a key
 * asks for another, and then calls Start. Start launches the transition and readies the screen for
 * it: one that covers needs a visible picture, and the others get the other place to bring in. The
 * stage is updated last, so it sees a new transition in the same frame.
 */
#include "scenes/Stage.h"
#include "ui/Transition.h"
#include "ui/Transitions.h"

#include <iterator>

namespace
{

constexpr int kDuration = 80; // hundredths of a second
constexpr int kPause = 24;    // frames between two
constexpr int kMiddleX = 640;
constexpr int kMiddleY = 360;

struct Entry
{
    const char* name;
    // A plain pointer suffices because the lambdas capture nothing; they use only constants.
    void (*start)();
};

// Played in this order. Each entry that fades or moves out stands right before one that comes in,
// so the second starts from the screen the first left covered.
const Entry kEntries[] = {
    {"フェードアウト（黒）", [] { StartFadeType2(kDuration, 0, 100, 100, kMiddleX, kMiddleY, false); }},
    {"フェードイン（黒）", [] { StartFadeType0(kDuration, 0, 100, 100, kMiddleX, kMiddleY, false); }},
    {"フェードアウト（光）", [] { StartFadeType3(kDuration, 0, 100, 100, kMiddleX, kMiddleY, false); }},
    {"フェードイン（光）", [] { StartFadeType1(kDuration, 0, 100, 100, kMiddleX, kMiddleY, false); }},
    {"フェードアウト（白）", [] { StartFadeType5(kDuration, 0, 100, 100, kMiddleX, kMiddleY, false); }},
    {"フェードイン（白）", [] { StartFadeType4(kDuration, 0, 100, 100, kMiddleX, kMiddleY, false); }},
    {"回転しながらフェードアウト", [] { StartFadeType2(kDuration, 45, 300, 300, kMiddleX, kMiddleY, false); }},
    {"回転しながらフェードイン", [] { StartFadeType0(kDuration, -20, 50, 50, kMiddleX, kMiddleY, false); }},
    {"クロスフェード",
     [] { StartCrossFade(kDuration, 0, 100, 100, kMiddleX, kMiddleY, 0, 100, 100, kMiddleX, kMiddleY, false); }},
    {"拡大クロスフェード",
     [] { StartCrossFade(kDuration, 0, 200, 200, kMiddleX, kMiddleY, 0, 60, 60, kMiddleX, kMiddleY, false); }},
    {"モザイクフェードアウト", [] { StartMosaicFadeType2(kDuration, false); }},
    {"モザイクフェードイン", [] { StartMosaicFadeType0(kDuration, false); }},
    {"モザイククロスフェード", [] { StartMosaicCrossFade(kDuration, false); }},
    {"スクロールフェードアウト", [] { StartScrollFadeType2(kDuration, 1, false); }},
    {"スクロールフェードイン", [] { StartScrollFadeType0(kDuration, 1, false); }},
    {"スクロールアウト", [] { StartScrollFadeType7(kDuration, 3, false); }},
    {"スクロールイン", [] { StartScrollFadeType6(kDuration, 3, false); }},
    {"スクロールクロスフェード", [] { StartScrollCrossFadeType1(kDuration, 5, 5, false); }},
    {"スクロールで入れかえ", [] { StartScrollCrossFadeType0(kDuration, 1, 1, false); }},
    {"スクロールで重ねる", [] { StartScrollCrossFadeType0(kDuration, 0, 7, false); }},
    {"カーテンフェードアウト", [] { StartCurtainFadeType2(kDuration, false); }},
    {"カーテンフェードイン", [] { StartCurtainFadeType0(kDuration, false); }},
    {"ルールフェードアウト（左から）", [] { StartRuleFadeType2(kDuration, 0, false); }},
    {"ルールフェードイン（中央から）", [] { StartRuleFadeType0(kDuration, 1, false); }},
    {"ルールフェードアウト（霧、白）", [] { StartRuleFadeType3(kDuration, 2, false); }},
    {"ルールフェードイン（筆、白）", [] { StartRuleFadeType1(kDuration, 5, false); }},
    {"ルールクロスフェード（すだれ）", [] { StartRuleCrossFade(kDuration, 3, false); }},
    {"ルールクロスフェード（時計）", [] { StartRuleCrossFade(kDuration, 4, false); }},
    {"ターンフェードアウト", [] { StartTurnFadeType1(kDuration, 0, false); }},
    {"ターンフェードイン", [] { StartTurnFadeType0(kDuration, 1, false); }},
    {"ターンフェードアウト（縦）", [] { StartTurnFadeType3(kDuration, 2, false); }},
    {"ターンフェードイン（縦）", [] { StartTurnFadeType2(kDuration, 3, false); }},
    {"波フェードアウト", [] { StartWaveFadeType2(kDuration, 4, 2, false); }},
    {"波フェードイン", [] { StartWaveFadeType0(kDuration, 4, 2, false); }},
    {"波クロスフェード", [] { StartWaveCrossFade(kDuration, 5, 5, false); }},
};

// Every transition, one after another; Up and Down choose one.
class TransitionsPage final : public scenes::Page
{
public:
    void Update(const scenes::Input& input) override
    {
        constexpr int count = std::size(kEntries);
        const int choice = input.IsPressed(host::key::Down) - input.IsPressed(host::key::Up);
        // The pause is counted only while no transition is active and no key was pressed, so a new
        // one starts on the 24th idle frame. A key starts one at once, even in the middle of
        // another.
        if (choice != 0 || (!g_activeTransition && ++m_pause >= kPause))
        {
            // m_next is already one past the entry being shown. Down therefore takes it as it is,
            // and Up goes back two: while entry 3 plays, m_next is 4 and Up gives 2. Adding count
            // keeps the sum from going negative, so Up on entry 0 wraps to the last.
            m_next = (m_next + count + (choice < 0 ? -2 : 0)) % count;
            Start(kEntries[m_next]);
            m_next = (m_next + 1) % count;
            m_pause = 0;
        }
        m_stage.Update();
    }

    void Draw(scenes::Canvas& canvas) override { m_stage.Draw(canvas); }

private:
    // The other place is there before a picture comes.
    void Start(const Entry& entry)
    {
        // Read before the start, so that it tells what the transition before left behind.
        const bool wasCovered = g_fillDraw.isOn;
        entry.start();
        // Known only now, since the entry itself doesn't say which kind it starts. With no active
        // transition this is false and the place is swapped.
        const bool isCover = g_activeTransition && g_activeTransition->GetKind() == CTransition::Kind::Cover;
        // A fill left on from before would hide the picture that is about to be covered. If it was
        // off, it is left as the start set it.
        if (isCover && wasCovered)
            g_fillDraw.isOn = false;
        if (!isCover)
            m_stage.Show(m_isForest ? scenes::Stage::Place::Quay : scenes::Stage::Place::Forest);
        // Flips only when the place was swapped, so it keeps telling which one is on the stage.
        m_isForest ^= !isCover;
        m_stage.SetCaption(entry.name);
    }

    scenes::Stage m_stage;
    int m_next = 0;
    int m_pause = 0;
    // False to begin with, as a new Stage shows the quay.
    bool m_isForest = false;
};

const scenes::PageEntry<TransitionsPage> entry("transitions", "画面の切りかえ");

} // namespace
