#pragma once

#include <optional>
#include <stdexcept>

#include "engine/objects/Component.h"
#include "engine/tasks/Task.h"

namespace Orvo::Consent {

enum class ConsentStatus { Unknown = 0, NotRequired = 1, Required = 2, Obtained = 3 };

// Thrown by a consent platform that can't show its form.
struct ConsentFormError : std::runtime_error {
    static constexpr int Internet = 2, TimeOut = 4;  // codes with a fixed meaning; other codes are defined by the platform
    ConsentFormError(int code, const std::string& message) : std::runtime_error(message), ErrorCode(code) {}
    int ErrorCode;
};

// An external service that knows the legal requirements for the player's location and provides a consent form. Errors are thrown.
class AConsentPlatform : public Engine::Component {
public:
    // Loads the legal requirements and the consent form from the network. This has no timeout and may never finish.
    virtual Engine::Task<> Update() = 0;
    // Shows the form. Returns when it is closed.
    virtual Engine::Task<> ShowForm() = 0;

    // Returns whether the player has to answer the form. Obtained means that the player has answered it, even if the answer was no.
    virtual ConsentStatus Status() const = 0;
    virtual std::optional<bool> AllowsPersonalizedAds() const = 0;
};

}  // namespace Orvo::Consent
