#pragma once

#include <string>
#include <string_view>
#include <vector>

// What a recorded play can ask about the running game. Each subsystem adds its rows.
struct PlayWord
{
    std::string_view name;
    std::string (*read)(const std::string& argument);
};

// Something that a recorded play can have done where no player's input would do.
struct PlayOrder
{
    std::string_view name;
    bool (*run)(const std::string& argument); // false when it cannot be done
};

// One file for each subject.
extern const std::vector<PlayWord> g_storyPlayWords;
extern const std::vector<PlayOrder> g_storyPlayOrders;
extern const std::vector<PlayWord> g_battlePlayWords;
extern const std::vector<PlayOrder> g_battlePlayOrders;
extern const std::vector<PlayWord> g_partyPlayWords;
extern const std::vector<PlayOrder> g_partyPlayOrders;
extern const std::vector<PlayWord> g_fieldPlayWords;
extern const std::vector<PlayOrder> g_fieldPlayOrders;

// Throws std::runtime_error for a word that is no row.
std::string ReadPlayWord(std::string_view name, const std::string& argument);
// False when this word never says that: `state`, `wait` and `battle` have a list of what they can say.
bool CanPlayWordBe(std::string_view name, std::string_view value);
// False also for an order that is no row.
bool RunPlayOrder(std::string_view name, const std::string& argument);

// Names of the values of g_nControllerState and g_nWaitWord, as state/ControllerState.h has them.
std::string GetStateName(int state);
std::string GetWaitName(int word);
