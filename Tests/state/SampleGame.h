#pragma once

#include "host/Paths.h"
#include "sampledata/Definition.h"
#include "state/GameData.h"
#include "state/UserFiles.h"

#include <filesystem>

// The sample game's definition and tables in a folder of their own, loaded, with an empty folder for the
// player's files. Everything is gone when it ends.
class SampleGame
{
public:
    SampleGame()
    {
        sampledata::Content content;
        sampledata::WriteDefinition(sampledata::Sources("Sample"), content);
        content.Write(m_folder);
        host::SetWorkingFolder(m_folder.string());
        isLoaded = LoadGameData("System.dat");
        g_userDataFolder = (m_folder / "User/").string();
    }

    ~SampleGame()
    {
        host::SetWorkingFolder(m_home.string());
        std::filesystem::remove_all(m_folder);
    }

    std::filesystem::path GetFolder() const { return m_folder; }
    std::filesystem::path GetUserFile(const char* name) const { return m_folder / "User" / name; }

    bool isLoaded = false;

private:
    static std::filesystem::path MakeFolder()
    {
        std::string name = (std::filesystem::temp_directory_path() / "sample-game-XXXXXX").string();
        return mkdtemp(name.data());
    }

    std::filesystem::path m_home = std::filesystem::current_path();
    std::filesystem::path m_folder = MakeFolder();
};
