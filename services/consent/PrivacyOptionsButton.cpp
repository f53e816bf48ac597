/*
 * A click on the button reopens the consent question through the consent service, and the stored
 * task blocks further clicks until that question has ended. Without the service, a click does
 * nothing.
 */
#include "engine/types/Type.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/window/WindowButtons.h"
#include "services/consent/IConsentManager.h"

namespace Orvo::Consent {

// Lets the player change the consent in the settings.
class PrivacyOptionsButton : public View::AWindowButton {
protected:
    void OnClicked() override {
        auto* consent = Core::AGame::Service<IConsentManager>();
        if (consent && _question.IsDone()) _question = consent->ShowPrivacyOptions();
    }

private:
    Engine::Task<> _question;
};
static const Engine::Described<PrivacyOptionsButton> described;

}  // namespace Orvo::Consent
