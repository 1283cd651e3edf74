/*
 * Prepares the global state that the game's menus need and runs them on a sample stage. The
 * constructor generates game data and fonts into a scratch folder and loads them from there, in an
 * order that later steps depend on. Each Update first translates the tool's input into the game's
 * input state, then lets the menus and the system command react to it, and finally advances the
 * stage. The destructor closes the menus and resets the globals that would otherwise reach the
 * next page.
 */
#include "scenes/MenuStage.h"

#include "adv/menu/MenuManager.h"
#include "adv/menu/MenuTable.h"
#include "adv/menu/SystemCommand.h"
#include "engine/graphics/GFontManager.h"
#include "engine/platform/file/Pack.h"
#include "host/Glyphs.h"
#include "host/Paths.h"
#include "host/Text.h"
#include "sampledata/Definition.h"
#include "sampledata/art/Font.h"
#include "state/ControllerState.h"
#include "state/GameData.h"
#include "state/InputState.h"
#include "state/PersistentTables.h"
#include "state/Settings.h"
#include "ui/SystemFonts.h"
#include "ui/SystemSprites.h"

#include <filesystem>
#include <utility>
#include <vector>

namespace scenes
{

namespace
{

// Letters, kana and the common kanji; the game's own fonts hold more and take longer to make.
std::vector<unsigned> GetCharacters()
{
    std::vector<unsigned> characters;
    for (unsigned code = 0x20; code < 0x7F; ++code)
        characters.push_back(code);
    // Runs over two-byte Shift-JIS codes up to 0x9872, the last of the first level of kanji. The
    // test drops low bytes that can't be a second byte: those below 0x40, 0x7F, and those above
    // 0xFC.
    for (unsigned code = 0x8140; code < 0x9873; ++code)
        if ((code & 0xFF) >= 0x40 && (code & 0xFF) != 0x7F && (code & 0xFF) < 0xFD)
            characters.push_back(code);
    return characters;
}

void ReadInput(const Input& input)
{
    // Starts empty on each call, so a press lasts for a single update.
    InputState state;
    const std::pair<std::uint8_t, std::uint32_t> keys[] = {
        {host::key::Up, InputBit::Up},        {host::key::Down, InputBit::Down},
        {host::key::A, InputBit::Left},       {host::key::D, InputBit::Right},
        {host::key::Enter, InputBit::Decide}, {host::key::Backspace, InputBit::Cancel},
        {host::key::Space, InputBit::Fourth},
    };
    for (const auto& [key, bit] : keys)
    {
        state.held[0] |= input.IsDown(key) ? bit : 0;
        state.trigger[0] |= input.IsPressed(key) ? bit : 0;
    }
    state.mouseX = input.Mouse().x;
    state.mouseY = input.Mouse().y;
    // Both flags are set in the update of the press, and only Held in the ones after it.
    state.mouseLeft =
        input.IsPressed(host::MouseButton::Left) * MouseButton::Pressed | input.now.mouse.down[0] * MouseButton::Held;
    state.mouseRight = input.IsPressed(host::MouseButton::Right) * MouseButton::Pressed;
    state.wheel = input.WheelNotches();
    // Compares with the state of the previous update, so it must run before g_inputState is
    // overwritten below.
    const bool hasMoved = state.mouseX != g_inputState.mouseX || state.mouseY != g_inputState.mouseY;
    // Moving the mouse makes it active and it stays so until one of the keys above is pressed.
    // When both happen at once, the key wins.
    state.mouseActive = !state.trigger[0] && (g_inputState.mouseActive || hasMoved);
    g_inputState = state;
}

} // namespace

MenuStage::MenuStage()
{
    const std::filesystem::path folder = GetScratchFolder("widgets");
    sampledata::Content content;
    sampledata::WriteDefinition(sampledata::Sources("Sample"), content);
    const auto characters = GetCharacters();
    for (const auto& [name, height] : {std::pair{"System14.fnt", 14},
                                       {"System16.fnt", 16},
                                       {"System18.fnt", 18},
                                       {"SystemAscii14.fnt", 14},
                                       {"SystemAscii16B.fnt", 16}})
        content.AddLater(sampledata::archive::kFont, name, [&characters, height = height] {
            return sampledata::MakeFont("VL ゴシック", height, host::GlyphFont::kRegular, characters);
        });
    content.Write(folder);

    const std::filesystem::path home = std::filesystem::current_path();
    // System.dat is given by its bare name, so the working folder changes for this one call and is
    // then put back for the rest of the tool.
    host::SetWorkingFolder(folder.string());
    LoadGameData("System.dat");
    host::SetWorkingFolder(home.string());
    // The pack has to be open, and the font manager in place, before the system fonts are loaded.
    g_contentPack->Open(host::FromUtf8((folder / "Font.pac").string()));
    g_gfontManager = std::make_unique<CGFontManager>();
    LoadSystemGlyphFonts();
    LoadSystemSprites();
    g_settings = DefaultSettings();
    g_bWindowActive = true;
    g_nWaitWord = WaitWord::Menu;
    g_persistentTables.Reset();
}

MenuStage::~MenuStage()
{
    // The menus and these globals outlive the stage, so they are reset here.
    CMenuManager::GetInstance().CloseAll();
    g_nControllerState = ControllerState::Play;
    g_menuMakers.clear();
}

void MenuStage::Update(const Input& input)
{
    // Comes first because what follows works with g_inputState.
    ReadInput(input);
    CMenuManager::GetInstance().Update();
    GetSystemCommand().FollowMouse();
    GetSystemCommand().Update();
    m_stage.Update();
}

} // namespace scenes
