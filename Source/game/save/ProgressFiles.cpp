#include "game/save/ProgressFiles.h"

#include "state/GlobalState.h"
#include "state/UserFiles.h"
#include "ui/ObjectSlots.h"
#include "ui/widgets/Notices.h"

#include <atomic>
#include <map>
#include <mutex>

namespace
{

constexpr const char* kLoss = "ディスクに書き込めず、記録が残りません";

std::mutex g_mutex; // also held while a file is written, or an older state could come last
std::map<std::string, std::vector<std::uint8_t>> g_refused; // by path
std::atomic<bool> g_isRefused = false;                      // for each frame, which must not wait for the disk
bool g_isTold = false;
const GlobalState kState([] {
    g_refused.clear();
    g_isRefused = g_isTold = false;
});

} // namespace

bool WriteProgressFile(const std::string& path, std::span<const std::uint8_t> bytes)
{
    const std::lock_guard guard(g_mutex);
    const bool isWritten = WriteFileSafely(path, bytes);
    if (isWritten)
    {
        g_refused.erase(path);
        std::erase_if(g_refused, [](const auto& file) { return WriteFileSafely(file.first, file.second); });
    }
    else
        g_refused[path].assign(bytes.begin(), bytes.end());
    g_isRefused = !g_refused.empty();
    return isWritten;
}

std::vector<std::uint8_t> GetRefusedFile(const std::string& path)
{
    if (!g_isRefused)
        return {};
    const std::lock_guard guard(g_mutex);
    const auto refused = g_refused.find(path);
    return refused != g_refused.end() ? refused->second : std::vector<std::uint8_t>();
}

void TellRefusedFiles()
{
    if (!g_isRefused)
        g_isTold = false;
    else if (!g_isTold && !g_currentMovie) // which covers notices
    {
        g_isTold = true;
        ReportLoss(kLoss);
    }
}

bool IsTellingRefusedFiles()
{
    return GetShownLoss() == kLoss;
}
