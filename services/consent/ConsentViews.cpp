/*
 * Connects the interface to the consent service: a button reopens the question, and a display
 * shows the stored answer in the window. Both look the service up when they are used and cope with
 * its absence, because it is registered only after the first question.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/WindowButtons.h"
#include "services/consent/IConsentManager.h"

namespace Orvo::Consent {

// Lets the player change the consent in the settings.
class PrivacyOptionsButton : public View::AWindowButton {
protected:
    void OnClicked() override {
        auto* consent = Core::AGame::Service<IConsentManager>();
        // Clicks are ignored while an earlier question is still running, so a double click doesn't
        // start a second one.
        if (consent && _question.IsDone()) _question = consent->ShowPrivacyOptions();
    }

private:
    Engine::Task<> _question;
};

// Marks the player's earlier answer in the window that asks for the consent.
class ConsentAnswerDisplay : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ConsentAnswerDisplay>& type) {
        type.Base<AViewBehaviour>();
        type.Fields<&ConsentAnswerDisplay::_isYesToggle, &ConsentAnswerDisplay::_isNoToggle>();
    }

protected:
    void OnShow() override {
        AViewBehaviour::OnShow();
        auto* consent = Core::AGame::Service<IConsentManager>();
        std::optional<bool> answer = consent ? consent->PersonalizedAdsAnswer() : std::nullopt;
        // An empty optional equals neither true nor false, so both toggles stay off until there is
        // an answer.
        View::SetToggle(_isYesToggle, answer == true, true);
        View::SetToggle(_isNoToggle, answer == false, true);
    }

private:
    View::ToggleRef _isYesToggle, _isNoToggle;
};
static const Engine::Described<PrivacyOptionsButton> described;

}  // namespace Orvo::Consent
