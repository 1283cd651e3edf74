/*
 * Loads one model for each unit file name on first request, keeps it in a map, and fills a new
 * model from it for every caller.
 */
#include "battle/stage/FiredModels.h"

#include "dressup/model/DressUpUnit.h"
#include "engine/platform/file/Pack.h"
#include "state/GlobalState.h"

#include <map>

namespace
{

std::map<std::string, std::unique_ptr<CDressUpUnit>> g_firedModels;

const GlobalState kState([] { ForgetFiredModels(); });

} // namespace

std::shared_ptr<CDressUpUnit> MakeFiredModel(const std::string& unitFile)
{
    // Creates an empty entry for a new name; the reference lets the code below fill it in place.
    std::unique_ptr<CDressUpUnit>& kept = g_firedModels[unitFile];
    if (!kept)
    {
        kept = std::make_unique<CDressUpUnit>();
        kept->Load(g_contentPack.get(), unitFile);
    }
    auto model = std::make_shared<CDressUpUnit>();
    model->CopyFrom(*kept);
    return model;
}

void ForgetFiredModels()
{
    g_firedModels.clear();
}
