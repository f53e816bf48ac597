#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Orvo::DeepLinking {

// Receives links with the game's own scheme while the game runs, such as "hexwatch://go?act=shop". Uses a socket in the folder of the saves that only
// the current user can open.
class LinkSocket {
public:
    static bool IsLink(std::string_view text) { return text.starts_with("hexwatch://"); }
    // Sends the link to the running game. Returns false if no game is running.
    static bool SendToRunningGame(std::string_view link);
    // The link with which the game was started. Empty if there was none, or if it was already followed.
    static inline std::string FirstLink;

    // Returns the shared instance. The socket closes with its last owner. Links wait in it until Take is called.
    static std::shared_ptr<LinkSocket> Open();

    LinkSocket();
    ~LinkSocket();
    LinkSocket(const LinkSocket&) = delete;
    // Returns the next link, or null if there is none.
    std::optional<std::string> Take();

private:
    int _socket = -1;  // -1 if another running copy of the game already receives the links, or if the socket couldn't be opened
};

}  // namespace Orvo::DeepLinking
