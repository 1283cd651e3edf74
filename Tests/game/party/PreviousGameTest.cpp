/*
 * Writes small configuration files into a folder beside the program's and checks which of them
 * count as the previous game's.
 */
#include "game/party/PreviousGame.h"

#include "engine/platform/file/File.h"
#include "engine/platform/file/Paths.h"
#include "game/party/BattleStatus.h"
#include "host/Paths.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <string>

using CBattleCommon::g_battleStatus;

TEST(PreviousGame, IsFoundInTheFolderBesideTheGames)
{
    const std::filesystem::path beside =
        std::filesystem::path(host::ToDiskPath(GetProgramFolder())).parent_path() / "Duskmere";
    std::filesystem::create_directories(beside / "Save");
    const auto find = [&](int version, const std::string& title) {
        CFile file;
        EXPECT_TRUE(file.Open(host::FromDiskPath(beside / "Save/Config.dat"), host::OpenMode::Write));
        file.WriteInt(version);
        file.WriteString(title);
        EXPECT_TRUE(file.Close());
        // Cleared before each search, so that an earlier hit cannot pass for a new one.
        g_battleStatus.previousGameFound = 0;
        DetectPreviousGameSave();
        return g_battleStatus.previousGameFound != 0;
    };
    EXPECT_TRUE(find(110, "Duskmere"));
    // Version and title both have to fit: 109 is refused where 110 is accepted, and a title that
    // merely begins the same is refused too.
    EXPECT_FALSE(find(109, "Duskmere"));
    EXPECT_FALSE(find(110, "Duskmere2"));
    std::filesystem::remove_all(beside);
    g_battleStatus.previousGameFound = 0;
}
