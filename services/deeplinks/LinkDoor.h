#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

namespace Orvo::DeepLinking {

// Through which links of the game's own scheme come in while it runs: "hexwatch://go?act=shop". It is a socket beside the player's
// saves, which nobody else can open.
class LinkDoor {
public:
    static bool IsLink(std::string_view text) { return text.starts_with("hexwatch://"); }
    // Gives it to the game that runs already. False when there is none.
    static bool HandOver(std::string_view link);
    // With which this game was started.
    static inline std::string FirstLink;

    // The one of this game. It is open as long as somebody has it, and links wait in it until they are taken.
    static std::shared_ptr<LinkDoor> Open();

    LinkDoor();
    ~LinkDoor();
    LinkDoor(const LinkDoor&) = delete;
    // The next one that has come.
    std::optional<std::string> Take();

private:
    int _socket = -1;  // none where another game has these saves
};

}  // namespace Orvo::DeepLinking
