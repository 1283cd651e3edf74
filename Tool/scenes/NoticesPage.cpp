/*
 * Puts the system's button strips, help chips, messages and message boxes on a menu stage
 * together. The constructor registers the strips first, because the chips attach themselves to
 * buttons that are looked up afterwards. From then on Update and Draw pass everything to the
 * stage, except that Space first raises a question about returning to the title.
 */
#include "adv/menu/CheckWindow.h"
#include "scenes/MenuStage.h"
#include "state/SystemData.h"
#include "ui/ObjectManager.h"
#include "ui/widgets/Bar.h"
#include "ui/widgets/ButtonList.h"
#include "ui/widgets/EventInfo.h"
#include "ui/widgets/HelpChip.h"
#include "ui/widgets/InfoMessage.h"
#include "ui/widgets/MessageBox.h"

namespace
{

// A strip of the story screen, for good.
class CShownBar final : public CBar
{
public:
    CShownBar(int animation, int x, int y, int firstButton, int lastButton) : CBar(animation)
    {
        m_x.SetValue(x);
        m_y.SetValue(y);
        AddButtons(firstButton, lastButton);
        Show();
    }

private:
    // Empty, so that showing and hiding start nothing of their own here and the strip stays at the
    // place set in the constructor.
    void StartShow() override {}
    void StartHide() override {}
};

// Everything that speaks to the player in a line or two, and the strips with the system's buttons. Space asks a
// question of the system.
class NoticesPage final : public scenes::Page
{
public:
    NoticesPage()
    {
        const auto addBar = [](int animation, int x, int y, int first, int last) {
            return RegisterObject(std::make_unique<CShownBar>(animation, x, y, first, last));
        };
        // Kept, unlike the other strips, because a chip below hangs on its first child. That needs
        // the strip to have at least one button.
        CBar* control = addBar(g_systemData.controlBar, 560, 676, 3, 13);
        addBar(g_systemData.quickBar, 0, 620, 46, 55);
        addBar(g_systemData.autoBar, 800, 620, 40, 42);
        addBar(g_systemData.skipBar, 800, 564, 43, 45);
        addBar(g_systemData.extraBar, 0, 508, 80, 84);
        addBar(g_systemData.soundBar, 0, 564, 69, 74);
        addBar(g_systemData.slideshowBar, 0, 452, 75, 79);
        // The result of Find is used at once, so the button must already exist when this line
        // runs.
        g_buttonList.Find(SystemButton::Backlog)->SetFocus(true);
        RegisterObject(std::make_unique<CHelpChip>("これまでの話を読み返す", g_buttonList.Find(SystemButton::Backlog),
                                                   ChipPlace::Above));
        RegisterObject(std::make_unique<CHelpChip>("右に", control->GetChildren()[0].Get(), ChipPlace::Left));
        RegisterObject(std::make_unique<CEventInfo>(0, 300, 60, false));
        RegisterObject(std::make_unique<CInfoMessage>("移動（入れ替え）先のデータを選択してください",
                                                      g_systemData.colors[17].Rgb(), true));
        RegisterObject(std::make_unique<CMessageBox>("灯台の油が、もうありません。@n夜が来る前に、石を集めましょう。"));
        RegisterObject(std::make_unique<CAnimeMessageBox>("アタッカーを選択して下さい", 840, 120, 400, 80));
    }

    void Update(const scenes::Input& input) override
    {
        // Asks once for each press, not for as long as the key is held.
        if (input.IsPressed(host::key::Space))
            AskFirst(CheckKind::ToTitle, PendingConfirmation::ToTitle);
        m_stage.Update(input);
    }

    void Draw(scenes::Canvas& canvas) override { m_stage.Draw(canvas); }

private:
    scenes::MenuStage m_stage;
};

const scenes::PageEntry<NoticesPage> entry("notices", "知らせと問いかけ");

} // namespace
