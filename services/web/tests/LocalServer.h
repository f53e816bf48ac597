#pragma once

#include <arpa/inet.h>
#include <sys/socket.h>
#include <unistd.h>

#include <thread>

#include "services/web/Http.h"

namespace Orvo::Utils {

// A web server on this machine. Its answers are complete texts, including headers.
class LocalServer {
public:
    struct Request {
        std::string Verb;
        std::string Path;  // without the leading slash
        std::string Text;  // the complete request
        std::string_view Body() const { return std::string_view(Text).substr(std::min(Text.find("\r\n\r\n") + 4, Text.size())); }
    };
    using Answer = std::function<std::string(const Request& request)>;

    explicit LocalServer(Answer answer) : _answer(std::move(answer)) {
        sockaddr_in address{.sin_family = AF_INET, .sin_addr = {htonl(INADDR_LOOPBACK)}};
        socklen_t size = sizeof(address);
        bind(_socket, reinterpret_cast<sockaddr*>(&address), size);
        listen(_socket, 64);
        getsockname(_socket, reinterpret_cast<sockaddr*>(&address), &size);
        url = fmt::format("http://127.0.0.1:{}/", ntohs(address.sin_port));
        _thread = std::thread([this] { Serve(); });
    }
    ~LocalServer() {
        shutdown(_socket, SHUT_RDWR);
        _thread.join();
        close(_socket);
    }

    std::string url;
    std::atomic<int> requests = 0;

    static std::string Ok(std::string_view body) { return fmt::format("HTTP/1.0 200 OK\r\nContent-Length: {}\r\n\r\n{}", body.size(), body); }

private:
    static std::string Receive(int client) {
        std::string text;
        char part[16384];
        for (ssize_t size; (size = read(client, part, sizeof(part))) > 0;) {
            text.append(part, static_cast<std::size_t>(size));
            std::size_t head = text.find("\r\n\r\n"), length = text.find("Content-Length: ");
            if (text.find("Expect: 100") < head && text.size() == head + 4) send(client, "HTTP/1.1 100 Continue\r\n\r\n", 25, MSG_NOSIGNAL);
            std::size_t body = length < head ? std::stoul(text.substr(length + 16)) : 0;
            if (head != std::string::npos && text.size() >= head + 4 + body) break;
        }
        return text;
    }

    void Serve() {
        for (int client; (client = accept(_socket, nullptr, nullptr)) >= 0; close(client)) {
            Request request{.Text = Receive(client)};
            std::size_t space = request.Text.find(' '), end = request.Text.find(' ', space + 2);
            if (end == std::string::npos) continue;
            request.Verb = request.Text.substr(0, space);
            request.Path = request.Text.substr(space + 2, end - space - 2);
            ++requests;
            std::string answer = _answer(request);
            for (std::size_t sent = 0; sent < answer.size();) {
                ssize_t now = send(client, answer.data() + sent, answer.size() - sent, MSG_NOSIGNAL);
                if (now <= 0) break;
                sent += static_cast<std::size_t>(now);
            }
        }
    }

    int _socket = socket(AF_INET, SOCK_STREAM, 0);
    Answer _answer;
    std::thread _thread;
};

}  // namespace Orvo::Utils
