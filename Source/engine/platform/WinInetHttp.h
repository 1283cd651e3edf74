#pragma once

#include "host/Http.h"

#include <cstddef>
#include <string>

// Asks web servers for documents, one after the other, and waits for them.
//
//     CWinInetHttp http("Emberquill");
//     if (http.Open(url))
//         count = http.Read(buffer, sizeof buffer);
//
// Whatever the servers do, all requests of one object together take no longer than `milliseconds`, and no answer is
// larger than `maxBytes`. One thread at a time.
class CWinInetHttp
{
public:
    explicit CWinInetHttp(std::string agent, int milliseconds = 30'000, std::size_t maxBytes = 4 << 20)
        : m_agent(std::move(agent)), m_nMillisecondsLeft(milliseconds), m_nMaxBytes(maxBytes)
    {
    }

    // False without an answer, and for one with another status than 200 to 299; GetStatusCode() then tells which.
    bool Open(const std::string& url);
    // The next bytes of the answer, 0 at its end; -1 when nothing is open.
    int Read(void* buffer, int size);

    // -1 when nothing is open, and for a length that the server did not tell.
    int GetStatusCode() const;
    int GetContentLength() const;
    bool IsOk() const;

    void CloseRequest();

private:
    std::string m_agent;
    int m_nMillisecondsLeft;
    std::size_t m_nMaxBytes;
    host::HttpAnswer m_answer;
    std::size_t m_nPosition = 0;
};
