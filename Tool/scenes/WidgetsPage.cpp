/*
 * Opens the sample menu on a MenuStage and passes input and drawing on to it.
 */
#include "adv/menu/MenuManager.h"
#include "scenes/MenuStage.h"
#include "scenes/SampleMenu.h"

namespace
{

// A menu with one of everything.
class WidgetsPage final : public scenes::Page
{
public:
    WidgetsPage()
    {
        // The stage, a member, already exists here. The maker has to be listed before OpenMenu
        // asks for a menu.
        g_menuMakers = {scenes::CSampleMenu::GetMaker()};
        CMenuManager::GetInstance().OpenMenu(MenuType::Settings);
    }

    void Update(const scenes::Input& input) override { m_stage.Update(input); }
    void Draw(scenes::Canvas& canvas) override { m_stage.Draw(canvas); }

private:
    scenes::MenuStage m_stage;
};

const scenes::PageEntry<WidgetsPage> entry("widgets", "メニューの部品");

} // namespace
