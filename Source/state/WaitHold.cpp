/*
 * Lays holds on g_nWaitWord over one another: a list in the order of Begin, and beneath it
 * g_wordBelow, taken while the list is empty. End puts back the word of the newest hold left, or
 * g_wordBelow after the last.
 */
#include "state/WaitHold.h"

#include "state/GlobalState.h"

#include <algorithm>
#include <vector>

namespace
{

std::vector<CWaitHold*> g_holds; // oldest first
int g_wordBelow = WaitWord::Run;
const GlobalState kState(g_wordBelow);

} // namespace

void CWaitHold::Begin(int word, After after)
{
    Drop();
    if (g_holds.empty())
        g_wordBelow = g_nWaitWord;
    g_holds.push_back(this);
    m_word = word;
    m_after = after;
    g_nWaitWord = word;
}

void CWaitHold::End()
{
    if (std::ranges::find(g_holds, this) == g_holds.end())
        return;
    const bool isNewest = g_holds.back() == this;
    // Asked before Drop, which takes this hold out of the list.
    const bool wasOverwritten = isNewest && g_nWaitWord != m_word;
    Drop();
    if (wasOverwritten)
        return;
    // Set even while other holds remain, so that Run lies beneath them.
    if (m_after == After::GoOn)
        g_wordBelow = WaitWord::Run;
    if (isNewest)
        g_nWaitWord = g_holds.empty() ? g_wordBelow : g_holds.back()->m_word;
}

int CWaitHold::GetWordBelow()
{
    return g_holds.empty() ? g_nWaitWord : g_wordBelow;
}

void CWaitHold::DropAll()
{
    g_holds.clear();
}

void CWaitHold::Drop()
{
    std::erase(g_holds, this);
}
