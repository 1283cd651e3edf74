#pragma once

#include "engine/platform/file/PackedBlock.h"
#include "state/ControllerState.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class CFile;

// A line that was shown, as saves keep it.
struct BACKLOGRECORD
{
    std::int32_t character = -1;  // who said it; -1 nobody
    std::int32_t expression = -1; // row of the character table whose face it shows; -1 none
    std::int32_t jumpId = 0;      // its place in the story
    std::int32_t jumpCounter = 0;
    char text[1024] = {}; // with its markup, closed by NUL

    void SetText(std::string_view newText); // what does not fit is dropped, never half a character
};

static_assert(sizeof(BACKLOGRECORD) == 1040);

using BacklogRecords = std::vector<BACKLOGRECORD>;

// The lines shown last, the newest at the end; as many as the player wants to keep. Main thread only.
inline BacklogRecords g_backlog;

// An empty text adds nothing.
void AddBacklogEntry(int character, int expression, JumpPoint place, std::string_view text);
void ClearBacklog();
// The newest line leads to another place, if it leads to `from`.
void RedirectNewestLine(JumpPoint from, JumpPoint to);

// The records as one compressed block. False, and `records` is as it was, when the block is damaged.
CPackedBlock PackBacklog(const BacklogRecords& records);
bool ReadBacklog(CFile& file, BacklogRecords& records);
