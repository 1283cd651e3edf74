#pragma once

#include "TempFolder.h"
#include "challenge/checker/CheckerFixture.h"
#include "challenge/ranking/RankingRegisterDialog.h"
#include "challenge/ranking/RankingServer.h"
#include "game/party/BattleStatus.h"
#include "host/dialog/Dialogs.h"
#include "state/UserFiles.h"

#include <string>

// A player whose settings name the tests' server. Make it after the game's globals have been reset.
struct OnlinePlayer
{
    OnlinePlayer()
    {
        folder.Write("Ranking.ini", server.GetSettings());
        g_userDataFolder = folder / "";
    }

    // In the next dialog.
    static void Types(const std::string& name, const std::string& address)
    {
        if (!name.empty())
            host::ActInNextDialog("type " + name);
        host::ActInNextDialog("press Tab");
        host::ActInNextDialog("type " + address);
        host::ActInNextDialog("click 1");
    }

    // Answers the id.
    int Registers()
    {
        SetTextField(party.rankingUserName, "Me");
        SetTextField(party.rankingMailAddress, "me@quay");
        return server.AddUser("Me", "me@quay");
    }

    RankingServer server;
    TempFolder folder;
    BATTLESTATUS& party = CBattleCommon::g_battleStatus;
};
