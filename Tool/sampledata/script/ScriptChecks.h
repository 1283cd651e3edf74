#pragma once

#include "sampledata/Content.h"
#include "sampledata/script/ScriptCode.h"

#include <string>
#include <string_view>
#include <vector>

struct SystemData;

namespace sampledata
{

// The room that the definition gives to a message.
struct MessageRoom
{
    explicit MessageRoom(const SystemData& definition);

    const SystemData& definition;
    int width;
    int height;
};

// What a message holds, as far as it can be told without the game: lines are counted by the widths of their
// characters, and a value that is put in counts as empty.
struct MessageSurvey
{
    int height = 0;
    std::vector<std::string> voices = {};
};

// `text` is CP932 with markup.
MessageSurvey SurveyMessage(std::string_view text, const MessageRoom& room);

// Finds at once what would only show when a player comes there: a file that a command names must be made by some
// step, and a message must fit into its window. Only texts that stand in the source can be checked.
void CheckCommand(const ScriptCommandCall& call, const MessageRoom& room, Content& content);

} // namespace sampledata
