/*
 * Lets scripts show chapter cards, popups and the game-over menu. Cards are objects handed to the
 * object manager, while popups and the menu go through their own shared managers.
 */
#include "command/RewardCommands.h"

#include "adv/menu/MenuManager.h"
#include "engine/script/CommandTable.h"
#include "game/party/BattleStatus.h"
#include "menu/common/popup/PopupEffectManager.h"
#include "reward/effect/ChapterCards.h"
#include "ui/ObjectManager.h"

namespace
{

// The table picks the start or end card by type. Scripts pass no number: the chapter is read from
// the battle status when the command runs, so it must be set before then.
template <class Card>
void ShowCard()
{
    RegisterObject(std::make_unique<Card>(CBattleCommon::g_battleStatus.chapter));
}

void ShowPlaceTime(int place, int time)
{
    CPopupEffectManager::GetInstance().ShowPlaceTime(place, time);
}

void ShowGetItemRare(const std::string& title, const std::string& secondLine, const std::string& description,
                     int heroine)
{
    CPopupEffectManager::GetInstance().ShowGetItemRare(title, secondLine, description, heroine);
}

void ShowGetItem(int y)
{
    // Scripts choose only y; the second argument is fixed.
    CPopupEffectManager::GetInstance().ShowGetItem(y, -1);
}

void CloseGetItem()
{
    CPopupEffectManager::GetInstance().CloseGetItem();
}

void OpenGameOverMenu()
{
    CMenuManager::GetInstance().OpenMenu(MenuType::GameOver, -1);
}

} // namespace

void AddRewardCommands()
{
    AddCommands({
        {445, ShowCard<CChapterStartEffect>},
        {446, ShowCard<CChapterEndEffect>},
        {451, ShowPlaceTime},
        {461, ShowGetItemRare},
        {477, OpenGameOverMenu},
        {786, ShowGetItem},
        {787, CloseGetItem},
    });
}
