#pragma once

#include "framework/ui/window/WindowDefinition.h"
#include "services/consent/AConsentPlatform.h"

namespace Orvo::Consent {

// Asks for consent with a window of the game, and stores the answer on the device. Used if no external consent platform is available.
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
