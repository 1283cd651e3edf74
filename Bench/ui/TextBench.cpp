// A full message of 120 characters: laid out, rendered and drawn onto the screen.

#include "engine/graphics/MemorySurface.h"
#include "engine/graphics/SurfaceManager.h"
#include "state/Settings.h"
#include "state/SystemData.h"
#include "ui/text/String.h"

#include <benchmark/benchmark.h>

namespace
{

constexpr const char* kMessage = "「灯台の灯りが消えたのは、八十年ぶりのことなんです。そのときは、町じゅうの人が坂道に"
                                 "出て、ランプをひとつずつ持ち寄ったそうですよ。」"
                                 "ヨメリは帳面を閉じて、ほっと息をついた。窓の外では、波の音にまじって、森の石が低く歌"
                                 "っている。だれも眠れない夜だった。";

// Sets the global text settings and the surface manager that drawing a message needs. The
// benchmarks differ only in whether the glyphs are known beforehand.
struct Screen
{
    Screen()
    {
        g_systemData.fontSizes[3] = {26, 26, 0, 10};
        g_systemData.kinsoku = 1;
        g_systemData.bracketIndent = 1;
        g_systemData.fontFace = "IPAゴシック";
        g_settings = DefaultSettings();
        g_surfaceManager = std::make_unique<CMemorySurfaceManager>(0);
    }
    ~Screen() { g_surfaceManager.reset(); }

    void ShowMessage()
    {
        // A new CString each time, so the layout is measured along with the drawing. The width of
        // 884 is 34 times the font size of 26, so the 120 characters need several lines.
        CString text(TextKind::Complete, kMessage, 190, 564, {.width = 884});
        text.Draw(surface, 0, 0);
    }

    CMemorySurface surface{1280, 720};
};

void MessageWithKnownGlyphs(benchmark::State& state)
{
    Screen screen;
    // Renders the glyphs once outside the timed loop, so that the loop finds them ready.
    screen.ShowMessage();
    for (auto _ : state)
        screen.ShowMessage();
}
BENCHMARK(MessageWithKnownGlyphs)->Unit(benchmark::kMillisecond);

void MessageWithNewGlyphs(benchmark::State& state)
{
    Screen screen;
    screen.ShowMessage();
    for (auto _ : state)
    {
        // Switches between two values, such as 1, 2, 1. No whole number equals 3 minus itself, so
        // the setting differs in every round.
        g_settings.fontEdge = 3 - g_settings.fontEdge; // forgets all glyphs
        screen.ShowMessage();
    }
}
BENCHMARK(MessageWithNewGlyphs)->Unit(benchmark::kMillisecond);

} // namespace
