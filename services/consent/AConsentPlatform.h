#pragma once

#include <optional>
#include <stdexcept>

#include "engine/objects/Component.h"
#include "engine/tasks/Task.h"

namespace Orvo::Consent {

enum class ConsentStatus { Unknown = 0, NotRequired = 1, Required = 2, Obtained = 3 };

// Thrown by a consent platform that can't show its form.
struct ConsentFormError : std::runtime_error {
    static constexpr int Internet = 2, TimeOut = 4;  // Other codes are the platform's own.
    ConsentFormError(int code, const std::string& message) : std::runtime_error(message), ErrorCode(code) {}
    int ErrorCode;
};

// An outside service that knows what the law asks for where the player is, and brings a form for it. What goes wrong is thrown.
class AConsentPlatform : public Engine::Component {
public:
    // Learns what holds here and fetches the form. This may take as long as the network does.
    virtual Engine::Task<> Update() = 0;
    // Ends when the form has gone.
    virtual Engine::Task<> ShowForm() = 0;

    // Obtained only says that the form was answered.
    virtual ConsentStatus Status() const = 0;
    virtual std::optional<bool> AllowsPersonalizedAds() const = 0;
};

}  // namespace Orvo::Consent
