#pragma once

#include <optional>

#include "engine/callbacks/Signal.h"
#include "engine/tasks/Task.h"
#include "framework/core/game/IService.h"

namespace Orvo::Consent {

// Provides the player's consent. It is registered after the player was asked. So services for analytics and adverts must load after
// "data/boot/consent", and listen for changes.
class IConsentManager : public Core::IService {
public:
    // Returns whether the player allows analytics and personalized adverts. False until the player agrees.
    virtual bool PersonalizedAdsConsentReceived() const = 0;
    // Returns the player's last answer. Returns nullopt if the player has never been asked.
    virtual std::optional<bool> PersonalizedAdsAnswer() const = 0;
    virtual Engine::Signal<bool>& ConsentChangedSignal() = 0;

    // Returns whether the law at the player's location requires consent.
    virtual bool IsSubjectToGDPR() const = 0;
    // Lets the player change the answer.
    virtual Engine::Task<> ShowPrivacyOptions() = 0;
};

}  // namespace Orvo::Consent
