/*
 * Asks a new player to accept the terms, then obtains the answer about personalized adverts, and
 * keeps both in the preferences. LoadRoutine runs the two questions in that order.
 * AskForPersonalizedAds tries the platform first and falls back to the game's window, so the
 * platform's answer takes precedence at each load. Answers about adverts from loading and from
 * ShowPrivacyOptions both end in SetPersonalizedAdsConsent, which saves them and signals changes.
 */
#include "services/consent/ConsentManager.h"

#include "engine/Application.h"
#include "engine/content/Preferences.h"
#include "engine/tasks/FrameWaits.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/AskPlayer.h"
#include "services/network/AskToTryAgain.h"

namespace Orvo::Consent {

namespace Preferences = Engine::Preferences;
using Engine::Task;

static constexpr const char* PRIVACY_POLICY_AND_TOS_CONSENT_NAME = "PP&ToSConsent";
static constexpr const char* PERSONALIZED_ADS_CONSENT_DISPLAYED_NAME = "PAConsentDisplayed";

// A preference that was never set counts as "no", so a new player has given no consent.
static bool IsYes(const char* question) { return Preferences::GetInt(question) == 1; }

bool ConsentManager::PersonalizedAdsConsentReceived() const { return IsYes(PERSONALIZED_ADS_CONSENT_NAME); }
std::optional<bool> ConsentManager::PersonalizedAdsAnswer() const {
    return IsYes(PERSONALIZED_ADS_CONSENT_DISPLAYED_NAME) ? std::optional(PersonalizedAdsConsentReceived()) : std::nullopt;
}

// Relies on the order of ConsentStatus: Required (2) and Obtained (3) count, Unknown (0) and
// NotRequired (1) don't. The result stays true after the player has answered.
bool ConsentManager::IsSubjectToGDPR() const { return _platform && _platform->Status() >= ConsentStatus::Required; }

Task<> ConsentManager::LoadRoutine(Loader::ProgressCallback) {
    if (!Engine::Application::HasPlayer || !Conditions::ConditionExtensions::TryEvaluate(_asksWhen)) co_return;
    co_await AskForTerms();
    if (!_skipPersonalizedAds) co_await AskForPersonalizedAds();
}

// Stores only a "yes". If the player refuses or the window gives no answer, loading still goes on,
// and the terms are asked for again at the next load.
Task<> ConsentManager::AskForTerms() {
    if (IsYes(PRIVACY_POLICY_AND_TOS_CONSENT_NAME)) co_return;
    std::optional<bool> answer = co_await View::AskPlayer(_termsWindow.Get());
    if (!answer.value_or(false)) co_return;
    Preferences::SetInt(PRIVACY_POLICY_AND_TOS_CONSENT_NAME, 1);
    Preferences::Save();
}

Task<> ConsentManager::AskForPersonalizedAds() {
    std::optional<bool> answer = co_await AskPlatform();
    // The stored flag only suppresses the game's own window. A player who answered "no" earlier
    // isn't asked again, because the flag is set for both answers.
    if (!answer && !IsYes(PERSONALIZED_ADS_CONSENT_DISPLAYED_NAME)) answer = co_await View::AskPlayer(_personalizedAdsWindow.Get());
    if (answer) SetPersonalizedAdsConsent(*answer);
}

// Shows the platform's consent form if the law requires it. Returns whether the player allows personalized adverts. Returns null if no answer is
// needed, or if the platform fails.
Task<std::optional<bool>> ConsentManager::AskPlatform() {
    // Each pass is one attempt. The loop ends with an answer, when nothing has to be asked, or
    // after a problem if _tcfConsentRequired is false.
    while (_platform) {
        std::string problem;
        View::ConfirmationWindowSetup* explanation = nullptr;
        try {
            co_await UpdatePlatform();
            // Status is read again after the form, because the player may have closed it without
            // an answer and left it at Required.
            if (_platform->Status() == ConsentStatus::Required) co_await _platform->ShowForm();
            if (_platform->Status() == ConsentStatus::Obtained) co_return _platform->AllowsPersonalizedAds().value_or(false);
            if (_platform->Status() == ConsentStatus::Required) problem = "The form was not answered";
            explanation = _unansweredTrouble.Get();
        } catch (const std::exception& error) {
            // The text is copied because the error ends with this block. The retry window is
            // opened further down, since C++ doesn't allow co_await inside a catch block.
            problem = error.what();
            explanation = Explain(error);
        }
        if (problem.empty()) break;
        Debug::LogWarning("[ConsentManager] " + problem, this);
        if (!_tcfConsentRequired) break;
        Debug::LogError("[ConsentManager] Consent was not obtained and is required: loading waits", this);
        co_await Networking::AskToTryAgain(_troubleWindow.Get(), explanation ? explanation : _trouble.Get());
    }
    co_return std::nullopt;
}

View::ConfirmationWindowSetup* ConsentManager::Explain(const std::exception& error) const {
    auto* formError = dynamic_cast<const ConsentFormError*>(&error);
    if (formError && formError->ErrorCode == ConsentFormError::Internet) return _trouble.Get();
    if (formError && formError->ErrorCode == ConsentFormError::TimeOut) return _timeoutTrouble.Get();
    if (!_failureTrouble) return nullptr;
    auto& text = _failureTrouble->MainTextTerm();
    // Errors of other types have no code, so they are shown with 0.
    text.SetParameterValue("CODE", std::to_string(formError ? formError->ErrorCode : 0));
    text.SetParameterValue("MESSAGE", error.what());
    return _failureTrouble.Get();
}

static Task<> After(double seconds) { co_await Engine::UnscaledSeconds(seconds); }

// Loads the platform's requirements and its form. Throws after _platformTimeout. The player has no time limit for the form, because it is shown
// later.
Task<> ConsentManager::UpdatePlatform() {
    Task<> update = _platform->Update();
    // The wait ends with whichever finishes first, the update or the time limit. IsDone then tells
    // which one it was.
    if (!update.IsDone()) co_await Engine::WhenAny({update, After(_platformTimeout)});
    if (!update.IsDone()) {
        throw ConsentFormError(ConsentFormError::TimeOut, fmt::format("The consent platform did not answer within {:.0f}s", _platformTimeout));
    }
    // The update is finished here, so this doesn't wait. It passes an error of the platform on to
    // AskPlatform.
    co_await update;
}

void ConsentManager::SetPersonalizedAdsConsent(bool isGiven) {
    // Compared before the new value is written. A first "no" isn't a change, because a missing
    // answer already counts as "no".
    bool hasChanged = isGiven != PersonalizedAdsConsentReceived();
    Preferences::SetInt(PERSONALIZED_ADS_CONSENT_DISPLAYED_NAME, 1);
    Preferences::SetInt(PERSONALIZED_ADS_CONSENT_NAME, isGiven);
    Preferences::Save();
    if (hasChanged) _consentChanged.Dispatch(isGiven);
}

Task<> ConsentManager::ShowPrivacyOptions() {
    std::optional<bool> answer;
    try {
        if (IsSubjectToGDPR()) co_await _platform->ShowForm();  // in other regions there is no form
        // Stays null if the form failed or brought no answer. The game's own window then asks
        // instead.
        if (IsSubjectToGDPR()) answer = _platform->AllowsPersonalizedAds();
    } catch (const std::exception& error) {
        Debug::LogException(error, this);
    }
    if (!answer) answer = co_await View::AskPlayer(_personalizedAdsWindow.Get());
    if (answer) SetPersonalizedAdsConsent(*answer);
}

void ConsentManager::Describe(Engine::TypeBuilder<ConsentManager>& type) {
    using Self = ConsentManager;
    type.Base<ABaseServiceManager>();
    type.Field<&Self::_asksWhen>();
    type.Field<&Self::_termsWindow>().Needed();
    type.Fields<&Self::_skipPersonalizedAds, &Self::_platform>();
    type.Field<&Self::_platformTimeout>().Between(1, 600);
    type.Field<&Self::_personalizedAdsWindow>().Needed();
    type.Fields<&Self::_tcfConsentRequired, &Self::_troubleWindow, &Self::_trouble, &Self::_timeoutTrouble, &Self::_unansweredTrouble>();
    // These names must match the parameters that Explain sets.
    type.Field<&Self::_failureTrouble>().Placeholders({"CODE", "MESSAGE"});
}

}  // namespace Orvo::Consent
