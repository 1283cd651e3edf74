#pragma once

#include <functional>
#include <future>

// Packs and writes the automatic saves while the game goes on, one at a time. Whoever touches a slot or a backup calls
// Finish() first: they share their temporary file. Main thread only.
class CSaveWriter
{
public:
    // `write` runs on a thread of its own and answers whether all went well; `settle` hears of it in Finish().
    void Start(std::function<bool()> write, std::function<void(bool isWritten)> settle);

    // Finish() would not wait.
    bool IsOver() const;
    void Finish();

    // From the start of the game on. Before, and in tests, Start() does everything at once.
    bool m_isInBackground = false;

private:
    std::future<bool> m_result;
    std::function<void(bool isWritten)> m_settle;
};

inline CSaveWriter g_saveWriter;
