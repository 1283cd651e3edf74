/*
 * Sets three texts below one another, each on its own background, and lets them be typed anew or
 * restyled by key. The constructor first fills the globals for system data, settings and tables,
 * then Type builds the strings. After that each Update changes settings, refreshes the strings if
 * needed and steps them, and Draw paints them into one surface.
 */
#include "engine/graphics/SurfaceManager.h"
#include "sampledata/Definition.h"
#include "scenes/Page.h"
#include "scenes/Surfaces.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "ui/text/String.h"

#include <iterator>

namespace
{

constexpr int kWidth = 1280;
constexpr int kHeight = 720;
constexpr int kGap = 60; // between texts

// What markup and line breaking make of a text. Each starts again when it is typed.
constexpr const char* kTexts[] = {
    "「灯台の灯りが消えたのは、八十年ぶりのことなんです。そのときは、町じゅうの人が坂道に出て、ランプをひとつずつ持ち寄"
    "ったそうですよ。」@n"
    "　ヨメリは@r帳面@ちょうめん@を閉じて、ほっと息をついた。",
    "@s4040大きく@s0003呼ぶと、@s2020小さな声が@s0003帰ってくる。@r潮鳴@しおな@りの@r洞@ほら@は、@r歌@うた@の@r先生@"
    "せんせい@だ。@n"
    "Ember & Quill, 108 steps. ソリハ、ァ、「はい！」――と返事。",
    "あいうえおかきくけこさしすせそたちつてとなにぬねのはひふへほまみむ。、」』めもやゆよらりるれろわをん鬱鷹龍薔薇蜜柑"
    "鰯雲籠",
};

// Texts over a picture, in the player's font. Up and Down change the edge, Space types them anew, Enter changes
// the gradient.
class TextsPage final : public scenes::Page
{
public:
    TextsPage()
    {
        g_systemData = sampledata::ParseDefinition(sampledata::Sources("Sample").Read("Tables/System.txt"));
        g_settings = DefaultSettings();
        g_persistentTables.Reset();
        g_surfaceManager = scenes::NewSurfaceManager(0);
        Type();
    }

    void Update(const scenes::Input& input) override
    {
        // 1, -1, or 0 when both or neither are pressed.
        const int change = input.IsPressed(host::key::Up) - input.IsPressed(host::key::Down);
        if (change != 0)
            g_settings.fontEdge = std::clamp(g_settings.fontEdge + change, 0, 8);
        if (input.IsPressed(host::key::Enter))
            g_settings.fontGradient = (g_settings.fontGradient + 1) % 4;
        if (input.IsPressed(host::key::Space))
            Type();
        for (const auto& text : m_texts)
        {
            // Strings that already stand keep their look until refreshed, so a changed edge or
            // gradient has to be passed on here.
            if (change != 0 || input.IsPressed(host::key::Enter))
                text->Refresh();
            text->Update();
        }
    }

    void Draw(scenes::Canvas& canvas) override
    {
        constexpr std::uint32_t backgrounds[] = {0xFF1B1F2A, 0xFFD8C8A0, 0xFF6A8FB0};
        for (std::size_t i = 0; i < m_texts.size(); ++i)
        {
            // Each background reaches down to the end of the screen and the next one covers its
            // lower part, so the order from top to bottom matters. The first starts at 30 - 30 = 0
            // and thereby wipes the last frame.
            m_screen->FillRect({0, float(m_texts[i]->GetY() - kGap / 2), kWidth, kHeight}, backgrounds[i]);
            m_texts[i]->Draw(*m_screen, 0, 0);
        }
        scenes::Show(canvas, 0, 0, *m_screen);
    }

private:
    void Type()
    {
        m_texts.clear();
        int y = kGap / 2;
        for (const char* text : kTexts)
        {
            m_texts.push_back(std::make_unique<CString>(TextKind::Message, text, 60, y, TextFormat{.width = 884}));
            // The next text starts 60 below the end of this one. With a height of 100 the first
            // ends at 130 and the second starts at 190; its background begins at 160, halfway
            // between.
            y = m_texts.back()->GetY() + m_texts.back()->m_nHeight + kGap;
        }
    }

    const std::shared_ptr<CSurface> m_screen = scenes::NewSurface(kWidth, kHeight);
    std::vector<std::unique_ptr<CString>> m_texts;
};

const scenes::PageEntry<TextsPage> entry("texts", "Texts with markup");

} // namespace
