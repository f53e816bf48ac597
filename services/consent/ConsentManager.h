#pragma once

#include "framework/core/definitions/ICondition.h"
#include "framework/core/events/SafeSignal.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/ui/window/ConfirmationWindow.h"
#include "services/consent/AConsentPlatform.h"
#include "services/consent/IConsentManager.h"

namespace Orvo::Consent {

// Asks new players to accept the terms, and whether they allow analytics and personalized adverts. This happens while the rest of the game
// loads. The second question is asked by the consent platform, or by a window of the game.
class ConsentManager : public Loader::ALoadableServiceManager<IConsentManager>, public IConsentManager {
public:
    static constexpr const char* PERSONALIZED_ADS_CONSENT_NAME = "PAConsent";  // the preference with the player's answer; 1 means yes
    static void Describe(Engine::TypeBuilder<ConsentManager>& type);

    bool PersonalizedAdsConsentReceived() const override;
    std::optional<bool> PersonalizedAdsAnswer() const override;
    Engine::Signal<bool>& ConsentChangedSignal() override { return _consentChanged; }
    bool IsSubjectToGDPR() const override;
    Engine::Task<> ShowPrivacyOptions() override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;

private:
    Engine::Task<> AskForTerms();
    Engine::Task<> AskForPersonalizedAds();
    Engine::Task<std::optional<bool>> AskPlatform();
    Engine::Task<> UpdatePlatform();
    View::ConfirmationWindowSetup* Explain(const std::exception& error) const;
    void SetPersonalizedAdsConsent(bool isGiven);

    std::unique_ptr<Conditions::ICondition> _asksWhen;
    Engine::Ref<View::WindowDefinition> _termsWindow;
    bool _skipPersonalizedAds = false;
    Engine::Ref<AConsentPlatform> _platform;
    float _platformTimeout = 30;
    Engine::Ref<View::WindowDefinition> _personalizedAdsWindow;
    // If true, the game asks again until the player has answered the platform's form.
    bool _tcfConsentRequired = false;
    Engine::Ref<View::WindowDefinition> _troubleWindow;
    // The texts of _troubleWindow, one for each reason. If the text for a reason isn't set, _trouble is shown.
    Engine::Ref<View::ConfirmationWindowSetup> _trouble;            // shown if there is no connection
    Engine::Ref<View::ConfirmationWindowSetup> _timeoutTrouble;     // shown if the platform doesn't answer within _platformTimeout
    Engine::Ref<View::ConfirmationWindowSetup> _unansweredTrouble;  // shown if the player has closed the form without an answer
    Engine::Ref<View::ConfirmationWindowSetup> _failureTrouble;     // shown after any other error, with the parameters CODE and MESSAGE

    Utils::SafeSignal<bool> _consentChanged;
};

}  // namespace Orvo::Consent
