/*
 * Runs one write at a time through std::async and gives its answer to `settle` in Finish(), which
 * Start() calls before it takes the next.
 */
#include "game/save/SaveWriter.h"

#include "state/GlobalState.h"

#include <chrono>
#include <utility>

namespace
{
const GlobalState kState([] { g_saveWriter = {}; });
}

void CSaveWriter::Start(std::function<bool()> write, std::function<void(bool isWritten)> settle)
{
    Finish();
    m_result = std::async(std::move(write));
    m_settle = std::move(settle);
    if (!m_isInBackground)
        Finish();
}

bool CSaveWriter::IsOver() const
{
    return !m_result.valid() || m_result.wait_for(std::chrono::seconds(0)) != std::future_status::timeout;
}

void CSaveWriter::Finish()
{
    if (!m_result.valid())
        return;
    const bool isWritten = m_result.get(); // what is settled may come here again
    // get() has made m_result invalid and the exchange has emptied m_settle before the call, so a
    // Start() from inside the callback finds nothing pending and keeps its own callback.
    std::exchange(m_settle, nullptr)(isWritten);
}
