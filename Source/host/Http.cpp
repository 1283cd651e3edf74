/*
 * Performs one blocking GET request through libcurl and fills an HttpAnswer with the result.
 * GetFromWeb sets up the request, and libcurl then hands the body piece by piece to Receive, which
 * appends it straight to the answer. The status is written only after the whole transfer has
 * succeeded, so a failure leaves status 0 and an empty body.
 */
#include "host/Http.h"

#include <curl/curl.h>

#include <memory>

namespace host
{
namespace
{

constexpr long kConnectMilliseconds = 10'000;
constexpr long kSilentSeconds = 10;
constexpr long kRedirects = 10;
constexpr const char* kProtocols = "http,https";

struct Receiver
{
    std::string& body;
    std::size_t maxBytes;
};

// What it does not take ends the transfer.
std::size_t Receive(const char* bytes, std::size_t, std::size_t count, Receiver* receiver)
{
    // The body never grows past maxBytes, so this subtraction cannot wrap. With a limit of 100 and
    // 90 bytes stored, a piece of 10 still fits, while for 11 the returned 0 makes libcurl fail
    // the transfer.
    if (count > receiver->maxBytes - receiver->body.size())
        return 0;
    receiver->body.append(bytes, count);
    return count;
}

} // namespace

HttpAnswer GetFromWeb(const std::string& url, const std::string& agent, int milliseconds, std::size_t maxBytes)
{
    // A static is initialised once, even with several threads calling, and keeps its result for
    // later calls.
    static const CURLcode started = curl_global_init(CURL_GLOBAL_DEFAULT);
    const std::unique_ptr<CURL, void (*)(CURL*)> request(started == CURLE_OK ? curl_easy_init() : nullptr,
                                                         curl_easy_cleanup);
    HttpAnswer answer;
    // To libcurl a timeout of 0 means no limit, so it must not get that far.
    if (!request || milliseconds <= 0)
        return answer;

    Receiver receiver{answer.body, maxBytes};
    // curl_easy_setopt is variadic and converts nothing: numbers have to arrive as long, hence the
    // 1L and the casts.
    const auto set = [&request](CURLoption option, auto value) { curl_easy_setopt(request.get(), option, value); };
    set(CURLOPT_URL, url.c_str());
    set(CURLOPT_USERAGENT, agent.c_str());
    set(CURLOPT_PROTOCOLS_STR, kProtocols);
    set(CURLOPT_REDIR_PROTOCOLS_STR, kProtocols);
    set(CURLOPT_FOLLOWLOCATION, 1L);
    set(CURLOPT_MAXREDIRS, kRedirects);
    set(CURLOPT_CONNECTTIMEOUT_MS, kConnectMilliseconds);
    set(CURLOPT_LOW_SPEED_LIMIT, 1L);
    set(CURLOPT_LOW_SPEED_TIME, kSilentSeconds);
    set(CURLOPT_TIMEOUT_MS, static_cast<long>(milliseconds));
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L); // a name that nobody knows may take longer; its thread ends by itself
    set(CURLOPT_WRITEFUNCTION, Receive);
    set(CURLOPT_WRITEDATA, &receiver);
    if (curl_easy_perform(request.get()) != CURLE_OK)
    {
        // Receive may already have stored part of the document.
        answer.body.clear();
        return answer;
    }

    long status = 0;
    curl_easy_getinfo(request.get(), CURLINFO_RESPONSE_CODE, &status);
    answer.status = static_cast<int>(status);
    curl_off_t length = -1;
    curl_easy_getinfo(request.get(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    answer.contentLength = static_cast<int>(length);
    return answer;
}

} // namespace host
