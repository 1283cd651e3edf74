/*
 * Writes files and holds a refusal in two atomic flags until the main thread can show it.
 */
#include "game/save/ProgressFiles.h"

#include "state/GlobalState.h"
#include "state/UserFiles.h"
#include "ui/ObjectSlots.h"
#include "ui/widgets/Notices.h"

#include <atomic>

namespace
{

std::atomic<bool> g_isRefused = false; // the last one was
std::atomic<bool> g_isUntold = false;
const GlobalState kState([] { g_isRefused = g_isUntold = false; });

} // namespace

bool WriteProgressFile(const std::string& path, std::span<const std::uint8_t> bytes)
{
    const bool isWritten = WriteFileSafely(path, bytes);
    const bool wasRefused = g_isRefused.exchange(!isWritten);
    // Only the first refusal in a row counts: refused, refused, written, refused sets this twice.
    if (!isWritten && !wasRefused)
        g_isUntold = true;
    return isWritten;
}

void TellRefusedFiles()
{
    // The film is tested first, since exchange would use up the flag unseen.
    if (!g_currentMovie && g_isUntold.exchange(false)) // a film covers notices
        ReportLoss("ディスクに書き込めず、記録が残りません");
}
