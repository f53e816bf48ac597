#pragma once

#include <span>
#include <string>
#include <string_view>

#include "engine/callbacks/Signal.h"
#include "engine/tasks/Task.h"

namespace Orvo::Utils {

// Not every device can tell.
enum class ShareOutcome { Unknown, Shared, NotShared };

// What the game asks of the device beyond running it.
class IPlatform {
public:
    virtual ~IPlatform() = default;

    // The machine's own, until another is set; none brings it back.
    static IPlatform& Current();
    static void SetCurrent(IPlatform* platform);

    // In the browser or the app that takes such links. The answer is whether one did.
    virtual Engine::Task<bool> OpenUrl(std::string url) = 0;
    // A short text over everything else; false when the player can't be shown it.
    virtual bool ShowMessage(std::string_view message, bool longDuration) = 0;
    // What the player finds while he is elsewhere. The answer, as soon as it is gone, is whether he has tapped it.
    virtual Engine::Task<bool> ShowNotification(std::string title, std::string text) { co_return false; }
    // Something leads him back to the game, whose host brings it to the front.
    static Engine::Signal<>& Calls();
    // Lets the player send a text with another app.
    virtual Engine::Task<ShareOutcome> ShareText(std::string text, std::string subject, std::string mimeType) = 0;
    virtual bool HasSystemFeature(std::string_view feature) const = 0;
    // Whether it has a way out at all; not while it is in flight mode.
    virtual bool HasNetwork() const { return true; }
    // Waits and vibrates by turns, each for so many milliseconds, and with these strengths of 1 to 255 or the device's usual
    // one where there are none. An empty pattern ends what is going on. Does nothing on a device that can't.
    virtual void Vibrate(std::span<const int> pattern, std::span<const int> strengths) {}
    // Leaves the game running out of sight, as players of some phones expect when they quit. False on a device where a game ends then.
    virtual bool GoToBackground() { return false; }
    // The game starts anew as soon as this run has ended.
    virtual void StartAgainAfterExit() = 0;
};

}  // namespace Orvo::Utils
