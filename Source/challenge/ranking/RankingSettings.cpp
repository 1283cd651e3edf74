/*
 * Reads the ranking's settings from "Ranking.ini" in the user data folder, with fallbacks for
 * access id and special name.
 */
#include "challenge/ranking/RankingSettings.h"

#include "engine/platform/file/IniFile.h"
#include "state/UserFiles.h"

RankingSettings ReadRankingSettings()
{
    constexpr char kSection[] = "Ranking";
    const CINIFile file(g_userDataFolder + "Ranking.ini");
    return {file.GetString(kSection, "Host"), file.GetString(kSection, "AccessId", "tebmul"),
            file.GetString(kSection, "SpecialName", "ソリハ（声：海風）")};
}
