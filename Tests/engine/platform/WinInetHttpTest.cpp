/*
 * Runs CWinInetHttp against a small local server with canned answers, first along the normal path
 * of open, read and close, then against answers it has to refuse. This program defines getaddrinfo
 * itself, so a name lookup hangs until the semaphore is released or five seconds pass. That makes
 * it possible to measure whether a slow lookup holds up the caller.
 */
#include "engine/platform/WinInetHttp.h"

#include "WebServer.h"

#include <gtest/gtest.h>

#include <netdb.h>

#include <chrono>
#include <semaphore>

namespace
{

std::binary_semaphore g_nameServerAnswers{0};

} // namespace

// The name server of these tests, which has not heard of anybody and takes its time to say so.
extern "C" int getaddrinfo(const char*, const char*, const addrinfo*, addrinfo**)
{
    g_nameServerAnswers.try_acquire_for(std::chrono::seconds(5));
    return EAI_AGAIN;
}

namespace
{

std::string Redirect(const std::string& url)
{
    return "HTTP/1.0 302 Found\r\nLocation: " + url + "\r\n\r\n";
}

TEST(WinInetHttp, ReadsAnswersInPieces)
{
    WebServer server({{"/a", "HTTP/1.0 200 OK\r\nContent-Length: 5\r\n\r\nhello"}, {"/b", Redirect("/a")}});
    CWinInetHttp http("Vostrel test");
    // Reads take at most 3 bytes, so the fourth stays zero and ends the text for EXPECT_STREQ.
    char buffer[4] = {};
    EXPECT_EQ(http.Read(buffer, 3), -1);
    EXPECT_EQ(http.GetStatusCode(), -1);

    ASSERT_TRUE(http.Open(server.Url("/a")));
    EXPECT_EQ(http.GetContentLength(), 5);
    EXPECT_EQ(http.Read(buffer, 3), 3);
    ASSERT_TRUE(http.Open(server.Url("/b"))) << "the first one is given up";
    EXPECT_EQ(http.Read(buffer, 3), 3);
    EXPECT_STREQ(buffer, "hel");
    EXPECT_EQ(http.Read(buffer, 3), 2);
    EXPECT_EQ(http.Read(buffer, 3), 0);

    // A 404 makes Open() fail, yet its status and body can be read until CloseRequest().
    EXPECT_FALSE(http.Open(server.Url("/c")));
    EXPECT_EQ(http.GetStatusCode(), 404);
    EXPECT_EQ(http.Read(buffer, 3), 3);
    http.CloseRequest();
    EXPECT_EQ(http.GetStatusCode(), -1);
    EXPECT_NE(server.GetRequests()[0].find("User-Agent: Vostrel test\r\n"), std::string::npos);
}

TEST(WinInetHttp, GivesUpOnBadAnswers)
{
    WebServer server({{"/silent", ""},
                      {"/huge", WebServer::Ok(std::string(5 << 20, 'x'))},
                      {"/cut", "HTTP/1.0 200 OK\r\nContent-Length: 50\r\n\r\nhello"},
                      {"/odd", "what?"},
                      {"/circle", Redirect("/circle")},
                      {"/file", Redirect("file:///etc/hostname")}});
    const auto start = std::chrono::steady_clock::now();
    CWinInetHttp patient("test", 200);
    // Eight separate waits of 200 ms would take 1600 ms, so the total shows that the limit is not
    // counted anew for each call.
    for (int i = 0; i < 8; ++i)
        EXPECT_FALSE(patient.Open(server.Url("/silent")));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::milliseconds(1600)) << "one limit for all";
    // The clock still runs from the first request. The lookup alone may take 5 seconds, so staying
    // below 4 means that Open() does not wait for it.
    EXPECT_FALSE(CWinInetHttp("test", 200).Open("http://nobody.example/"));
    EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(4)) << "nor does a name server hold it up";
    g_nameServerAnswers.release();
    for (const std::string& url :
         {server.Url("/huge"), server.Url("/cut"), server.Url("/odd"), server.Url("/circle"), server.Url("/file"),
          std::string("file:///etc/hostname"), std::string("http://127.0.0.1:1/"), std::string()})
    {
        // Unlike a 404, these failures leave no status behind.
        CWinInetHttp http("test");
        EXPECT_FALSE(http.Open(url)) << url;
        EXPECT_EQ(http.GetStatusCode(), -1) << url;
    }
}

} // namespace
