#pragma once

#include "framework/ui/window/WindowDefinition.h"
#include "services/consent/AConsentPlatform.h"

namespace Orvo::Consent {

// Where no ad network brings a form: a window of the game asks, and the device keeps the answer.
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
