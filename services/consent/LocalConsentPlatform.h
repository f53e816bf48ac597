#pragma once

#include "framework/ui/window/WindowDefinition.h"
#include "services/consent/AConsentPlatform.h"

namespace Orvo::Consent {

// Used if no advertising network provides a consent form. A window of the game asks, and the answer is stored on the device.
class LocalConsentPlatform : public AConsentPlatform {
public:
    static void Describe(Engine::TypeBuilder<LocalConsentPlatform>& type);

    Engine::Task<> Update() override { co_return; }
    Engine::Task<> ShowForm() override;
    ConsentStatus Status() const override { return AllowsPersonalizedAds() ? ConsentStatus::Obtained : ConsentStatus::Required; }
    std::optional<bool> AllowsPersonalizedAds() const override;

private:
    Engine::Ref<View::WindowDefinition> _form;
};

}  // namespace Orvo::Consent
