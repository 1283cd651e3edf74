/*
 * Looks up a heroine's new level in two tables of levels and shows the matching notice.
 */
#include "menu/common/popup/LevelNotice.h"

#include "menu/common/popup/PopupEffectManager.h"
#include "state/ControllerState.h"

#include <algorithm>

namespace
{

constexpr int kTensionLevels[] = {3, 7, 12, 18, 26, 37, 49, 64, 81};
constexpr int kAccessoryLevels[] = {10, 20};

} // namespace

bool AnnounceLevelLimits(int heroine, int level)
{
    CPopupEffectManager& popups = CPopupEffectManager::GetInstance();
    // The tables share no level, so the order of the tests does not matter. The answer is true
    // even when the manager shows nothing during a replay.
    if (g_gameMode == GameMode::Diravi && std::ranges::count(kTensionLevels, level))
        popups.ShowGetItemRare("テンションの最大値", "が増加しました！",
                               "今までよりも多くのテンションを\n溜めることができます", heroine);
    else if (std::ranges::count(kAccessoryLevels, level))
        popups.ShowGetItemRare("アクセサリ装備枠", "が増加しました！",
                               "今までよりも多くのアクセサリを\n身に付けることができます", heroine);
    else
        return false;
    return true;
}
