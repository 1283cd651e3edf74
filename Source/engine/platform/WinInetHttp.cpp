/*
 * Fetches a whole answer in Open and lets Read hand it out piece by piece from memory. Every Open
 * takes its time off m_nMillisecondsLeft, which is not filled up again.
 */
#include "engine/platform/WinInetHttp.h"

#include <chrono>

bool CWinInetHttp::Open(const std::string& url)
{
    CloseRequest();
    const auto start = std::chrono::steady_clock::now();
    m_answer = host::GetFromWeb(url, m_agent, m_nMillisecondsLeft, m_nMaxBytes);
    const auto taken = std::chrono::steady_clock::now() - start;
    m_nMillisecondsLeft -= static_cast<int>(taken / std::chrono::milliseconds(1));
    return IsOk();
}

int CWinInetHttp::Read(void* buffer, int size)
{
    if (m_answer.status == 0)
        return -1;
    // The position stops at the end of the body, where copy yields 0 bytes.
    const std::size_t count = m_answer.body.copy(static_cast<char*>(buffer), size, m_nPosition);
    m_nPosition += count;
    return static_cast<int>(count);
}

int CWinInetHttp::GetStatusCode() const
{
    return m_answer.status == 0 ? -1 : m_answer.status;
}

int CWinInetHttp::GetContentLength() const
{
    return m_answer.contentLength;
}

bool CWinInetHttp::IsOk() const
{
    return m_answer.status >= 200 && m_answer.status <= 299;
}

// Open begins with this, so a failed request leaves nothing of the answer before it.
void CWinInetHttp::CloseRequest()
{
    m_answer = {};
    m_nPosition = 0;
}
