#pragma once

#include "TempFolder.h"
#include "host/Paths.h"
#include "sampledata/Definition.h"
#include "state/GameData.h"
#include "state/UserFiles.h"

// The sample game's definition and tables in a folder of their own, loaded, with an empty folder for the
// player's files.
class SampleGame
{
public:
    SampleGame()
    {
        sampledata::WriteDefinition(sampledata::Sources("Sample"), m_content);
        m_content.Write(folder / ".");
        host::SetWorkingFolder(folder / ".");
        isLoaded = LoadGameData("System.dat");
        g_userDataFolder = folder / "User/";
    }
    ~SampleGame() { host::SetWorkingFolder(m_home); }

    // One more beside "System.dat".
    void AddDefinition(const std::string& name, const SystemData& definition)
    {
        m_content.Add(sampledata::archive::kConfig, name, sampledata::MakeDefinition(definition));
        m_content.Write(folder / ".");
    }

    std::string GetUserFile(const std::string& name) const { return folder / ("User/" + name); }

    TempFolder folder;
    bool isLoaded = false;

private:
    sampledata::Content m_content;
    std::string m_home = std::filesystem::current_path();
};
