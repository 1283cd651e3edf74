/*
 * Finds the function behind a word or an order of a recorded play, and gives controller states and
 * waits their names. Four pairs of tables, filled in by the subjects, are searched in a fixed
 * order, and the row that is found gets the argument unchanged. The name lists here serve both
 * ways: they turn a running value into text, and they tell whether a text that a play expects can
 * ever come up.
 */
#include "app/play/PlayWords.h"

#include "state/BattleScene.h"
#include "state/ControllerState.h"

#include <algorithm>
#include <cstddef>
#include <initializer_list>
#include <stdexcept>

namespace
{

struct ValueName
{
    int value;
    const char* name;
};

// A state is compared as a whole, so several flags at once match no row and come out as a number.
// CanPlayWordBe accepts nothing but these names, so a new state that plays shall wait for needs
// its row here.
constexpr ValueName kStates[] = {
    {ControllerState::Play, "Play"},
    {ControllerState::WindowsHidden, "WindowsHidden"},
    {ControllerState::Confirming, "Confirming"},
    {ControllerState::MenuOpening, "MenuOpening"},
    {ControllerState::Menu, "Menu"},
    {ControllerState::MenuClosed, "MenuClosed"},
    {ControllerState::PendingAction, "PendingAction"},
    {ControllerState::Loading, "Loading"},
    {ControllerState::Auto, "Auto"},
    {ControllerState::Skip, "Skip"},
    {ControllerState::GalleryCg, "GalleryCg"},
    {ControllerState::GalleryBgm, "GalleryBgm"},
    {ControllerState::GalleryScene, "GalleryScene"},
    {ControllerState::GalleryEvent, "GalleryEvent"},
    {ControllerState::CharacterViewer, "CharacterViewer"},
    {ControllerState::GalleryHidden, "GalleryHidden"},
    {ControllerState::HelpPage, "HelpPage"},
};

constexpr ValueName kWaits[] = {
    {WaitWord::Stopped, "Stopped"},
    {WaitWord::Run, "Run"},
    {WaitWord::Message, "Message"},
    {WaitWord::MessagePage, "MessagePage"},
    {WaitWord::MessageAuto, "MessageAuto"},
    {WaitWord::MessageVoice, "MessageVoice"},
    {WaitWord::VoicePosition, "VoicePosition"},
    {WaitWord::Effect, "Effect"},
    {WaitWord::Visual, "Visual"},
    {WaitWord::Stand, "Stand"},
    {WaitWord::Se, "Se"},
    {WaitWord::LoopVoice, "LoopVoice"},
    {WaitWord::Bgm, "Bgm"},
    {WaitWord::Movie, "Movie"},
    {WaitWord::Time, "Time"},
    {WaitWord::ChoiceMenu, "ChoiceMenu"},
    {WaitWord::ChoiceButtons, "ChoiceButtons"},
    {WaitWord::MessageBox, "MessageBox"},
    {WaitWord::Menu, "Menu"},
    {WaitWord::ScriptObject, "ScriptObject"},
    {WaitWord::ScriptObjectGroup, "ScriptObjectGroup"},
    {WaitWord::ExtraMode, "ExtraMode"},
    {WaitWord::DrawnFrame, "DrawnFrame"},
    {WaitWord::SystemSe, "SystemSe"},
    {WaitWord::SystemVoice, "SystemVoice"},
    {WaitWord::Show, "Show"},
};

// Kept as numbers, since CanPlayWordBe compares them with the digits in the text.
constexpr int kBattles[] = {BattleMode::Script,     BattleMode::Adventure, BattleMode::Practice,
                            BattleMode::FreeAction, BattleMode::FieldMap,  BattleMode::Checker};

template <std::size_t Count>
std::string FindName(const ValueName (&names)[Count], int value)
{
    for (const ValueName& row : names)
        if (row.value == value)
            return row.name;
    // A value without a row is still told, as its number.
    return std::to_string(value);
}

// Null without one of that name.
template <class Row>
const Row* FindRow(std::initializer_list<const std::vector<Row>*> tables, std::string_view name)
{
    // The first table with the name wins, so a name used twice hides the later row. The pointer
    // leads into the table itself and holds as long as that is unchanged.
    for (const std::vector<Row>* table : tables)
        if (const auto row = std::ranges::find(*table, name, &Row::name); row != table->end())
            return &*row;
    return nullptr;
}

} // namespace

std::string ReadPlayWord(std::string_view name, const std::string& argument)
{
    // The tables are globals that are filled before main begins, so nothing may ask for a word
    // while globals are still being set up.
    const PlayWord* const row =
        FindRow({&g_storyPlayWords, &g_battlePlayWords, &g_partyPlayWords, &g_fieldPlayWords}, name);
    if (!row)
        throw std::runtime_error("nobody knows the word " + std::string(name));
    return row->read(argument);
}

bool CanPlayWordBe(std::string_view name, std::string_view value)
{
    // The whole name has to match, upper and lower case included.
    const auto isNameIn = [value](const auto& names) { return std::ranges::count(names, value, &ValueName::name) > 0; };
    if (name == "state")
        return isNameIn(kStates);
    if (name == "wait")
        return isNameIn(kWaits);
    // Only what stands before " to " is checked: "none to 5" passes as "none". Without " to " find
    // returns npos, and substr keeps the whole value.
    const std::string_view mode = value.substr(0, value.find(" to "));
    // A word other than these three has no list, and any value will do for it.
    return name != "battle" || mode == "none" ||
           std::ranges::any_of(kBattles, [mode](int battle) { return mode == std::to_string(battle); });
}

bool RunPlayOrder(std::string_view name, const std::string& argument)
{
    const PlayOrder* const row =
        FindRow({&g_storyPlayOrders, &g_battlePlayOrders, &g_partyPlayOrders, &g_fieldPlayOrders}, name);
    // Without a row nothing is called and the answer is false, where ReadPlayWord would throw.
    return row && row->run(argument);
}

std::string GetStateName(int state)
{
    return FindName(kStates, state);
}

std::string GetWaitName(int word)
{
    return FindName(kWaits, word);
}
