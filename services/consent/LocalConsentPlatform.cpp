#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowDefinition.h"
#include "services/consent/ConsentManager.h"

namespace Orvo::Consent {

namespace Preferences = Engine::Preferences;

static constexpr const char* AnswerKey = "LocalConsentAnswer";

// Asks for consent with a window of the game, and stores the answer on the device. If the player closes the window without an answer, the previous
// answer remains, which is "no" for a new player. Used if no external consent platform is available.
class LocalConsentPlatform : public AConsentPlatform {
public:
    static void Describe(Engine::TypeBuilder<LocalConsentPlatform>& type) { type.Field<&LocalConsentPlatform::_form>().Needed(); }

    Engine::Task<> Update() override { co_return; }

    Engine::Task<> ShowForm() override {
        View::WindowReturnData closed = co_await View::AnswerOf(_form ? _form->OpenWindow() : nullptr);
        if (!closed.windowDefinition) co_return;  // the form couldn't be opened
        const bool* answer = closed.TryCastResult<bool>();
        Preferences::SetInt(AnswerKey, answer ? *answer : Preferences::GetInt(ConsentManager::PERSONALIZED_ADS_CONSENT_NAME));
        Preferences::Save();
    }

    ConsentStatus Status() const override { return AllowsPersonalizedAds() ? ConsentStatus::Obtained : ConsentStatus::Required; }
    std::optional<bool> AllowsPersonalizedAds() const override {
        return Preferences::Has(AnswerKey) ? std::optional(Preferences::GetInt(AnswerKey) == 1) : std::nullopt;
    }

private:
    Engine::Ref<View::WindowDefinition> _form;
};

}  // namespace Orvo::Consent
