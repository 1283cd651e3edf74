/*
 * Keeps the shown lines in g_backlog, drops the oldest beyond the player's limit, and turns
 * records into a compressed block and back. The records are stored as raw bytes, so their layout
 * is also the format of the saved block.
 */
#include "state/Backlog.h"

#include "base/Sjis.h"
#include "engine/platform/file/File.h"
#include "state/Settings.h"

#include <algorithm>
#include <cstring>

void BACKLOGRECORD::SetText(std::string_view newText)
{
    const std::string_view kept = sjis::Truncate(newText, sizeof text - 1);
    // Clears what a longer text left behind, since PackBacklog stores the whole array; the last
    // byte stays NUL.
    std::ranges::fill(text, '\0');
    kept.copy(text, kept.size());
}

void AddBacklogEntry(int character, int expression, JumpPoint place, std::string_view text)
{
    if (text.empty())
        return;
    // At least 1, because limit - 1 below is unsigned and would wrap at 0.
    const std::size_t limit = std::max(g_settings.backlogSize, 1);
    if (g_backlog.size() >= limit)
        g_backlog.erase(g_backlog.begin(), g_backlog.end() - (limit - 1));
    BACKLOGRECORD& record = g_backlog.emplace_back();
    record.character = character;
    record.expression = expression;
    record.jumpId = place.id;
    record.jumpCounter = place.counter;
    record.SetText(text);
}

void ClearBacklog()
{
    g_backlog.clear();
}

void RedirectNewestLine(JumpPoint from, JumpPoint to)
{
    if (g_backlog.empty() || g_backlog.back().jumpId != from.id || g_backlog.back().jumpCounter != from.counter)
        return;
    g_backlog.back().jumpId = to.id;
    g_backlog.back().jumpCounter = to.counter;
}

CPackedBlock PackBacklog(const BacklogRecords& records)
{
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(records.data());
    return CPackedBlock::Pack({bytes, bytes + records.size() * sizeof(BACKLOGRECORD)});
}

bool ReadBacklog(CFile& file, BacklogRecords& records)
{
    BacklogRecords read;
    if (!file.ReadCompressedVector(read))
        return false;
    // The text comes from a file and might lack its closing NUL.
    for (BACKLOGRECORD& record : read)
        record.text[sizeof record.text - 1] = '\0';
    records = std::move(read);
    return true;
}
