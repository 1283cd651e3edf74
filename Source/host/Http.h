#pragma once

#include <cstddef>
#include <string>

namespace host
{

struct HttpAnswer
{
    int status = 0;         // 0: no answer came, or not all of it
    int contentLength = -1; // as the server announced it; -1 when it did not
    std::string body;
};

// Asks a web server for a document and waits for it. Follows redirects; only http and https, through the
// system's proxy.
//
// Gives up after 10 seconds without a connection or a sign of life, after `milliseconds` in all, and on an answer of
// more than `maxBytes`.
HttpAnswer GetFromWeb(const std::string& url, const std::string& agent, int milliseconds, std::size_t maxBytes);

} // namespace host
