#include "services/deeplinks/LinkSocket.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

#include <array>

#include "engine/Log.h"
#include "engine/content/Paths.h"

namespace Orvo::DeepLinking {

namespace {

constexpr std::size_t LongestLink = 2000;

std::filesystem::path SocketPath() { return Engine::Paths::PersistentData() / "links"; }

// The path of a socket is limited to 107 characters, and folders can have longer ones. So the address refers to the folder by its open file
// descriptor.
class Address {
public:
    Address() : _folder(open(Engine::Paths::PersistentData().c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC)) {
        _address.sun_family = AF_UNIX;
        *fmt::format_to_n(_address.sun_path, sizeof(_address.sun_path) - 1, "/proc/self/fd/{}/links", _folder).out = '\0';
    }
    ~Address() {
        if (_folder >= 0) close(_folder);
    }
    Address(const Address&) = delete;
    bool Connect(int socket) const { return connect(socket, reinterpret_cast<const sockaddr*>(&_address), sizeof(_address)) == 0; }
    bool Bind(int socket) const { return bind(socket, reinterpret_cast<const sockaddr*>(&_address), sizeof(_address)) == 0; }

private:
    int _folder;
    sockaddr_un _address{};
};

int NewSocket() { return socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0); }

}  // namespace

bool LinkSocket::SendToRunningGame(std::string_view link) {
    int sender = NewSocket();
    bool isRunning = sender >= 0 && Address().Connect(sender);
    timeval timeout{.tv_sec = 2, .tv_usec = 0};  // stop trying to send after two seconds, because a game in the background may not read its socket
    if (isRunning) setsockopt(sender, SOL_SOCKET, SO_SNDTIMEO, &timeout, sizeof(timeout));
    if (isRunning && (link.size() > LongestLink || send(sender, link.data(), link.size(), MSG_NOSIGNAL) < 0)) {
        Engine::Log::Warning("The running game didn't accept the link");
    }
    if (sender >= 0) close(sender);
    return isRunning;
}

std::shared_ptr<LinkSocket> LinkSocket::Open() {
    static std::weak_ptr<LinkSocket> open;
    std::shared_ptr<LinkSocket> shared = open.lock();
    if (!shared) open = shared = std::make_shared<LinkSocket>();
    return shared;
}

LinkSocket::LinkSocket() {
    std::error_code ignored;
    std::filesystem::create_directories(Engine::Paths::PersistentData(), ignored);
    int newSocket = NewSocket();
    if (newSocket < 0) return;
    bool isTaken = Address().Connect(newSocket);
    if (!isTaken) std::filesystem::remove(SocketPath(), ignored);  // removes the socket's file, which a killed game has left behind
    if (!isTaken && fchmod(newSocket, S_IRUSR | S_IWUSR) == 0 && Address().Bind(newSocket)) _socket = newSocket;
    else close(newSocket);
}

LinkSocket::~LinkSocket() {
    if (_socket < 0) return;
    close(_socket);
    std::error_code ignored;
    std::filesystem::remove(SocketPath(), ignored);
}

std::optional<std::string> LinkSocket::Take() {
    std::array<char, LongestLink> link;
    ssize_t length = _socket < 0 ? -1 : recv(_socket, link.data(), link.size(), MSG_DONTWAIT);
    return length < 0 ? std::nullopt : std::optional(std::string(link.data(), static_cast<std::size_t>(length)));
}

}  // namespace Orvo::DeepLinking
