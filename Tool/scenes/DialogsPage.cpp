/*
 * Shows the desktop's dialogs one at a time, each opened by a number key. The constructor puts
 * sample values into the global system data and settings before any dialog of this page can be
 * opened. After that a single table drives both halves of the page: Update calls the function of
 * the pressed digit's row, and Draw lists the rows with the digits that open them.
 */
#include "adv/menu/FontDialog.h"
#include "app/InportDialog.h"
#include "app/UpdateDialogs.h"
#include "host/dialog/Dialogs.h"
#include "scenes/Page.h"
#include "state/Settings.h"
#include "state/SystemData.h"

#include <algorithm>

namespace
{

void ShowMessage()
{
    host::MessageBox("ゲームを終了しますか？", "灯りの消えた夜", host::Buttons::YesNo, host::Icon::Information);
}

void ShowFonts()
{
    CFontDialog().Run();
}

void ShowImport()
{
    CInportDialog({{"灯りの消えた夜", "2024/05/01 21:30:00"}, {"霧の港", "2023/11/12 08:05:41"}}).Choose();
}

void ShowUpdateNotes()
{
    ShowUpdate(
        "バージョン 1.1\n\n・灯台の灯りが明るくなりました\n・セーブ画面でコメントを編集できるようになりました\n");
}

// The position of a row decides its key: the first row answers to 1, the fifth to 5. Moving a row
// changes its key and its printed number together.
constexpr struct
{
    const char* title;
    void (*show)();
} kDialogs[] = {
    {"メッセージ", ShowMessage},
    {"フォント選択", ShowFonts},
    {"設定ファイル選択", ShowImport},
    {"自動アップデート", ShowUpdateNotes},
    {"アップデートの失敗", ShowUpdateFailure},
};

class DialogsPage : public scenes::Page
{
public:
    DialogsPage()
    {
        g_systemData.fontSizes[3] = {26, 26, 0, 14};
        g_systemData.updateUrls[0] = "https://example.org/version";
        g_systemData.updateFailure =
            "アップデートを確認できませんでした。\n<a href=\"https://example.org/\">サポートページ</a>をご覧ください。";
        std::ranges::copy(std::string_view("IPAゴシック"), g_settings.fontFace);
    }

    void Update(const scenes::Input& input) override
    {
        // Adding i to Digit1 relies on the digit keys having consecutive codes.
        for (std::size_t i = 0; i < std::size(kDialogs); ++i)
            if (input.IsPressed(static_cast<std::uint8_t>(host::key::Digit1 + i)))
                kDialogs[i].show();
    }

    void Draw(scenes::Canvas& canvas) override
    {
        canvas.Clear(0xFF1B1F2A);
        int y = 60;
        for (const auto& dialog : kDialogs)
        {
            // The pointer difference gives the row's index, so the third row prints 3.
            canvas.Text(60, y, std::to_string(&dialog - kDialogs + 1) + "  " + dialog.title, 0xFFE8E6E3, 24);
            y += 44;
        }
    }
};

const scenes::PageEntry<DialogsPage> entry("dialogs", "Dialogs of the desktop");

} // namespace
