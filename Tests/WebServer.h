/*
 * Serves canned HTTP answers on the loopback address from a thread of its own. The constructor
 * opens the socket and starts Serve, which takes one client at a time; Answer notes the request,
 * looks up its path and sends the text. The answers are constant, the noted requests are guarded
 * by a lock and the pace is atomic, so a test may use them while the server runs.
 */
#pragma once

#include <arpa/inet.h>
#include <atomic>
#include <chrono>
#include <cstdlib>
#include <functional>
#include <map>
#include <mutex>
#include <netinet/in.h>
#include <string>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <utility>
#include <vector>

// A web server on this machine that says what a test has written down.
//
//     WebServer server({{"/version", WebServer::Ok("1.2\n")}});
//     http.Open(server.Url("/version"));
class WebServer
{
public:
    using Handler = std::function<std::string(const std::string& path)>;

    // Whole answers with their headers, by path. An empty one never comes. `others` answers every other path, on the
    // server's thread.
    explicit WebServer(std::map<std::string, std::string> answers, Handler others = NotFound)
        : m_answers(std::move(answers)), m_others(std::move(others))
    {
        // Clients that heed this variable then skip a configured proxy. It is set before the
        // thread starts, because changing the environment is not thread-safe.
        setenv("no_proxy", "*", 1);
        m_socket = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
        sockaddr_in address{};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        // The port is still 0 here, so the system picks a free one and getsockname reads it back.
        bind(m_socket, reinterpret_cast<sockaddr*>(&address), size);
        getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &size);
        m_port = ntohs(address.sin_port);
        // Connections are accepted into the queue from here on, so a client may connect before
        // Serve first runs.
        listen(m_socket, 8);
        m_thread = std::thread([this] { Serve(); });
    }
    ~WebServer()
    {
        // Wakes the blocked accept4 with an error, which ends Serve. The socket is closed only
        // after the join, as the thread uses it until then.
        shutdown(m_socket, SHUT_RDWR);
        m_thread.join();
        close(m_socket);
    }

    // There is no Content-Length: the body ends where Serve closes the connection.
    static std::string Ok(const std::string& body) { return "HTTP/1.0 200 OK\r\n\r\n" + body; }

    std::string Url(const std::string& path) const { return "http://127.0.0.1:" + std::to_string(m_port) + path; }

    // What was asked so far, with its headers.
    std::vector<std::string> GetRequests() const
    {
        const std::lock_guard guard(m_lock);
        return m_requests;
    }

    // Above 0 the answers trickle, a byte at a time.
    std::atomic<int> millisecondsPerByte = 0;

private:
    static std::string NotFound(const std::string&) { return "HTTP/1.0 404 Not Found\r\n\r\nnothing"; }

    void Serve()
    {
        for (;;)
        {
            const int client = accept4(m_socket, nullptr, nullptr, SOCK_CLOEXEC);
            if (client < 0)
                return;
            Answer(client);
            close(client);
        }
    }

    void Answer(int client)
    {
        std::string request;
        char buffer[4096];
        while (request.find("\r\n\r\n") == request.npos)
        {
            // A client that hangs up before the blank line is neither noted nor answered.
            const ssize_t count = read(client, buffer, sizeof buffer);
            if (count <= 0)
                return;
            request.append(buffer, count);
        }
        {
            // Noted before the answer goes out, so a test that has its answer also finds the
            // request.
            const std::lock_guard guard(m_lock);
            m_requests.push_back(request);
        }
        // Skips "GET ": in "GET /version HTTP/1.1" the next space is at 12, which leaves 8
        // characters, "/version".
        const std::string path = request.substr(4, request.find(' ', 4) - 4);
        const auto found = m_answers.find(path);
        const std::string answer = found == m_answers.end() ? m_others(path) : found->second;
        for (std::size_t sent = 0; sent < answer.size();)
        {
            // Read anew for each piece, so a test can change the pace in mid-answer.
            const std::size_t size = millisecondsPerByte > 0 ? 1 : answer.size() - sent;
            std::this_thread::sleep_for(std::chrono::milliseconds(millisecondsPerByte));
            // Without MSG_NOSIGNAL a client that has hung up would end the whole program by
            // SIGPIPE.
            const ssize_t count = send(client, answer.data() + sent, size, MSG_NOSIGNAL);
            if (count <= 0)
                return;
            sent += count;
        }
        // Keeps the connection open until the client gives up; closing it would look like an
        // answer that ended. Other clients wait meanwhile.
        if (answer.empty())
            while (read(client, buffer, sizeof buffer) > 0)
                ;
    }

    const std::map<std::string, std::string> m_answers;
    const Handler m_others;
    std::vector<std::string> m_requests;
    mutable std::mutex m_lock;
    int m_socket;
    int m_port;
    std::thread m_thread;
};
