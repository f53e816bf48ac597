#pragma once

#include <span>
#include <string>
#include <string_view>

#include "engine/callbacks/Signal.h"
#include "engine/tasks/Task.h"

namespace Orvo::Utils {

// The result of sharing a text with another app. Unknown if the device doesn't report it.
enum class ShareOutcome { Unknown, Shared, NotShared };

// Access to functions of the operating system.
class IPlatform {
public:
    virtual ~IPlatform() = default;

    // Returns the platform of this machine, unless another one was set with SetCurrent. SetCurrent(nullptr) returns to the platform of this machine.
    static IPlatform& Current();
    static void SetCurrent(IPlatform* platform);

    // Opens the URL in the browser or the app for it. Returns false if nothing opened it.
    virtual Engine::Task<bool> OpenUrl(std::string url) = 0;
    // Shows a short message over all apps. Returns false if that isn't possible.
    virtual bool ShowMessage(std::string_view message, bool longDuration) = 0;
    // Shows a notification while the player uses other apps. Completes when it is closed, with true if it was tapped.
    virtual Engine::Task<bool> ShowNotification(std::string title, std::string text) { co_return false; }
    // Dispatched when the game should come to the front, for example after a notification was tapped.
    static Engine::Signal<>& ReopenRequested();
    // Lets the player share a text with another app.
    virtual Engine::Task<ShareOutcome> ShareText(std::string text, std::string subject, std::string mimeType) = 0;
    virtual bool HasSystemFeature(std::string_view feature) const = 0;
    // Returns whether the device has any network connection. False in flight mode.
    virtual bool HasNetwork() const { return true; }
    // Vibrates. pattern contains alternating pauses and vibrations in milliseconds, strengths a value from 1 to 255 for each. Without
    // strengths, the device's default is used. An empty pattern stops the vibration. Does nothing on devices that can't vibrate.
    virtual void Vibrate(std::span<const int> pattern, std::span<const int> strengths) {}
    // Moves the game to the background without ending it, because players of some phones expect this when they quit. Returns false if the platform
    // ends games instead.
    virtual bool GoToBackground() { return false; }
    // Starts the game again as soon as this process has ended.
    virtual void StartAgainAfterExit() = 0;
};

}  // namespace Orvo::Utils
