/*
 * Plays the effects for the whole screen in turn over a sample stage. A table pairs each effect's
 * name with one function that brings it in and one that takes it back to neutral values. Update
 * counts frames: it starts the current entry on frame 0, stops it on frame kBack, and moves to the
 * next entry after kFrames. The effects live in the object returned by GetScreenEffects, outside
 * the page, so an entry that is left early must be stopped explicitly before another one starts.
 */
#include "scenes/Stage.h"
#include "ui/ScreenEffects.h"
#include "ui/Shake.h"
#include "ui/Units.h"

#include <iterator>

namespace
{

constexpr int kEase = 0x20000 + 60; // comes and goes in 0.6 seconds
constexpr int kFrames = 120;        // of each effect, the way back included
// The frame on which the effect is told to go back. This leaves 44 of the 120 frames for the
// return, enough for 0.6 seconds at 60 frames a second, which takes 36.
constexpr int kBack = 76;

// Both functions are plain pointers, so the lambdas in the table can't capture anything.
struct Entry
{
    const char* name;
    void (*start)(CScreenEffects& effects);
    // Calls the same setter with the value that means no effect, which differs from one to the
    // next: 0 for most, but 256 for Dark and for the zoom, white for Tint, 1 for the mosaic and
    // the full 1280 by 720 for the clip.
    void (*stop)(CScreenEffects& effects);
};

// The first shake has an empty stop, so nothing here calls it back. The other entries repeat in
// stop the arguments that only shape the effect, such as those after the strength of a raster or a
// wave, so that they don't change on the way back.
const Entry kEntries[] = {
    {"フィルタ（暗く）", [](auto& effects) { effects.SetScreenFilter(kEase, FilterType::Dark, 80, 0, 0); },
     [](auto& effects) { effects.SetScreenFilter(kEase, FilterType::Dark, 256, 0, 0); }},
    {"フィルタ（明るく）", [](auto& effects) { effects.SetScreenFilter(kEase, FilterType::Light, 140, 0, 0); },
     [](auto& effects) { effects.SetScreenFilter(kEase, FilterType::Light, 0, 0, 0); }},
    {"フィルタ（色をかける）", [](auto& effects) { effects.SetScreenFilter(kEase, FilterType::Tint, 255, 190, 130); },
     [](auto& effects) { effects.SetScreenFilter(kEase, FilterType::Tint, 255, 255, 255); }},
    {"フィルタ（色をたす）", [](auto& effects) { effects.SetScreenFilter(kEase, FilterType::AddColor, 120, 40, 0); },
     [](auto& effects) { effects.SetScreenFilter(kEase, FilterType::AddColor, 0, 0, 0); }},
    {"振動（おさまる）", [](auto& effects) { effects.SetScreenShake(70, ShakeType::Random, 16, 3); }, [](auto&) {}},
    {"振動（左右）", [](auto& effects) { effects.SetScreenShake(0, ShakeType::Right, 24, 12); },
     [](auto& effects) { effects.SetScreenShake(0, ShakeType::Right, 0, 12); }},
    {"水平ラスター", [](auto& effects) { effects.SetScreenRasterX(kEase, 24, 40, 16); },
     [](auto& effects) { effects.SetScreenRasterX(kEase, 0, 40, 16); }},
    {"垂直ラスター", [](auto& effects) { effects.SetScreenRasterY(kEase, 16, 40, 16); },
     [](auto& effects) { effects.SetScreenRasterY(kEase, 0, 40, 16); }},
    {"水平波", [](auto& effects) { effects.SetScreenWaveX(kEase, 12, 60, 16); },
     [](auto& effects) { effects.SetScreenWaveX(kEase, 0, 60, 16); }},
    {"垂直波", [](auto& effects) { effects.SetScreenWaveY(kEase, 12, 60, 16); },
     [](auto& effects) { effects.SetScreenWaveY(kEase, 0, 60, 16); }},
    {"水平ノイズ", [](auto& effects) { effects.SetScreenNoiseX(kEase, 40, 30); },
     [](auto& effects) { effects.SetScreenNoiseX(kEase, 0, 30); }},
    {"垂直ノイズ", [](auto& effects) { effects.SetScreenNoiseY(kEase, 20, 60); },
     [](auto& effects) { effects.SetScreenNoiseY(kEase, 0, 60); }},
    {"ピンボケ", [](auto& effects) { effects.SetScreenPinboke(kEase, 1, 110, 10, 2); },
     [](auto& effects) { effects.SetScreenPinboke(kEase, 1, 0, 0, 2); }},
    {"拡大", [](auto& effects) { effects.SetScreenZoom(kEase, 640, 640, 420, 300); },
     [](auto& effects) { effects.SetScreenZoom(kEase, 256, 256, 640, 360); }},
    {"縮小", [](auto& effects) { effects.SetScreenZoom(kEase, 150, 150, 640, 360); },
     [](auto& effects) { effects.SetScreenZoom(kEase, 256, 256, 640, 360); }},
    {"回転", [](auto& effects) { effects.SetScreenRotation(kEase, FromDegrees(20)); },
     [](auto& effects) { effects.SetScreenRotation(kEase, 0); }},
    {"ターン", [](auto& effects) { effects.SetScreenTurn(kEase, FromDegrees(35), FromDegrees(-20)); },
     [](auto& effects) { effects.SetScreenTurn(kEase, 0, 0); }},
    {"残像", [](auto& effects) { effects.SetScreenAfterimage(kEase, 6, 0, 0, 0); },
     [](auto& effects) { effects.SetScreenAfterimage(kEase, 0, 0, 0, 0); }},
    {"残像（流れる）", [](auto& effects) { effects.SetScreenAfterimage(kEase, 4, 0, 800, 0); },
     [](auto& effects) { effects.SetScreenAfterimage(kEase, 0, 0, 0, 0); }},
    {"残像（広がる）", [](auto& effects) { effects.SetScreenAfterimage(kEase, 4, 0, 0, 12); },
     [](auto& effects) { effects.SetScreenAfterimage(kEase, 0, 0, 0, 0); }},
    {"スクロールと背景色",
     [](auto& effects) {
         // The colour is set with time 0 while the scroll eases, so it is already in place when
         // the plane moves aside. On the way back both ease.
         effects.SetScreenBackground(0, 60, 90, 140);
         effects.SetPlaneScroll(kEase, 240, 80);
     },
     [](auto& effects) {
         effects.SetPlaneScroll(kEase, 0, 0);
         effects.SetScreenBackground(kEase, 0, 0, 0);
     }},
    {"プレーンの位置", [](auto& effects) { effects.SetPlanePosition(kEase, 160, 90); },
     [](auto& effects) { effects.SetPlanePosition(kEase, 0, 0); }},
    {"モザイク", [](auto& effects) { effects.SetScreenMosaic(kEase, 24); },
     [](auto& effects) { effects.SetScreenMosaic(kEase, 1); }},
    {"スピード線", [](auto& effects) { effects.SetSpeedLines(kEase, 40, 0, 90, 900, 8, 100, 0xFFFFFF); },
     [](auto& effects) { effects.SetSpeedLines(kEase, 0, 0, 90, 900, 8, 100, 0xFFFFFF); }},
    {"集中線", [](auto& effects) { effects.SetFocusLines(kEase, 120, 640, 360, 330, 700, 44, 90, 14, 0xFFFFFF); },
     [](auto& effects) { effects.SetFocusLines(kEase, 0, 640, 360, 330, 700, 44, 90, 14, 0xFFFFFF); }},
    {"クリッピング", [](auto& effects) { effects.SetScreenClip(kEase, 0, 96, 1280, 624); },
     [](auto& effects) { effects.SetScreenClip(kEase, 0, 0, 1280, 720); }},
};

// Every effect on the whole screen comes and goes; Up and Down choose one.
class EffectsPage final : public scenes::Page
{
public:
    void Update(const scenes::Input& input) override
    {
        constexpr int count = std::size(kEntries);
        // Gives 1 for Down, -1 for Up, and 0 when neither or both are pressed.
        const int choice = input.IsPressed(host::key::Down) - input.IsPressed(host::key::Up);
        // Must come before m_entry changes, or the old effect would stay on under the new one.
        // After kBack it has been stopped already, and this merely sets the neutral values again.
        if (choice != 0)
            kEntries[m_entry].stop(GetScreenEffects());
        if (choice != 0 || m_frame == kFrames)
        {
            // Without a key the step is 1. Adding count keeps the sum from going negative: with 26
            // entries, Up on entry 0 gives (0 + 26 - 1) % 26 = 25, the last one.
            m_entry = (m_entry + count + (choice ? choice : 1)) % count;
            m_frame = 0;
        }
        // Not an else branch: a change of entry above sets the frame to 0 and the new effect
        // starts in the same update. It also starts the first entry when the page opens.
        if (m_frame == 0)
        {
            kEntries[m_entry].start(GetScreenEffects());
            m_stage.SetCaption(kEntries[m_entry].name);
        }
        if (m_frame == kBack)
            kEntries[m_entry].stop(GetScreenEffects());
        // Counted after the checks, so each undisturbed entry gets frames 0 to 119, and the update
        // that finds 120 already belongs to the next.
        ++m_frame;
        m_stage.Update();
    }

    void Draw(scenes::Canvas& canvas) override { m_stage.Draw(canvas); }

private:
    scenes::Stage m_stage;
    int m_entry = 0;
    int m_frame = 0;
};

const scenes::PageEntry<EffectsPage> entry("effects", "画面全体の効果");

} // namespace
