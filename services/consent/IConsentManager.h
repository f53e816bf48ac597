#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/tasks/Task.h"
#include "framework/core/game/IService.h"

namespace Orvo::Consent {

// What the player allows. It is a service from the moment that he has been asked, so whoever measures him or shows him ads
// loads after "data/boot/consent" and listens for a change of his mind.
class IConsentManager : public Core::IService {
public:
    // Whether he may be measured, and shown ads that are chosen for him. Nothing but his own yes makes it so.
    virtual bool PersonalizedAdsConsentReceived() const = 0;
    virtual Engine::Signal<bool>& ConsentChangedSignal() = 0;

    // The law where he lives wants him to be asked.
    virtual bool IsSubjectToGDPR() const = 0;
    // Asks him again, because he wants to.
    virtual Engine::Task<> ShowPrivacyOptions() = 0;
};

}  // namespace Orvo::Consent
