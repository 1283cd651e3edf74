#pragma once

#include "adv/command/CommandFixture.h"
#include "adv/menu/MenuFixture.h"
#include "adv/menu/bar/StoryBars.h"
#include "adv/menu/choice/SelectMenuManager.h"
#include "engine/platform/file/MapData.h"
#include "game/ScriptWait.h"
#include "host/Text.h"
#include "sampledata/script/ScriptCompiler.h"
#include "state/InputState.h"
#include "state/StateKeys.h"
#include "state/StateMap.h"
#include "ui/widgets/ButtonList.h"

// The story screen with its bars, while a message waits.
class StoryFixture : public MenuFixture
{
protected:
    StoryFixture()
    {
        ResetStateMap();
        g_stateMap.m_mapInt[key::MenuShown] = 1;
        g_stateMap.m_mapInt[key::SaveDisabled] = 0;
        g_mainScript = std::make_unique<CScript>();
        g_nWaitWord = WaitWord::Message;
        g_scriptWaits = {{WaitWord::ChoiceMenu, HasChoiceMenuEnded}};
        CreateStoryControls();
    }

    ~StoryFixture() override { g_scriptWaits.clear(); }

    // The lines of a marker. They run until what they show has faded in.
    void Run(const std::string& lines)
    {
        CommandFixture::SignUpOnce();
        for (const auto& [name, bytes] : sampledata::CompileScripts({{"Main.txt", host::ToUtf8("marker 1\n" + lines)}}))
            m_game.folder.Write(name, std::string(bytes.begin(), bytes.end()));
        g_contentPack->Reset();
        g_contentPack->OpenFolder(m_game.folder / "");
        ASSERT_TRUE(GetGameManager().LoadScript("Main", 1));
        g_nWaitWord = WaitWord::Run;
        Play("40 wheel 0");
    }

    // Keys by their names, one after the other.
    static void Tap(std::initializer_list<const char*> keys)
    {
        for (const std::string key : keys)
            Play("0 tap " + key);
    }
};
