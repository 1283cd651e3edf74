/*
 * Builds one backlog text from a heading and a row for each answer, the chosen one marked and the
 * others indented by a wide space.
 */
#include "adv/menu/choice/ChoiceRecord.h"

#include "engine/platform/file/MapData.h"
#include "state/Backlog.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"

void AddChoiceToBacklog(const std::string& heading, const std::vector<OfferedAnswer>& answers)
{
    std::string text = "【" + heading + "】@n";
    for (const OfferedAnswer& answer : answers)
        text += (answer.isChosen ? "＞" : "　") + answer.text + "@n";
    AddBacklogEntry(-1, -1, {g_stateMap.GetInt(key::QuickJumpId) + 1, 1}, text);
}
