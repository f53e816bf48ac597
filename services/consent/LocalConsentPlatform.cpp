#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/ui/window/AskPlayer.h"
#include "framework/ui/window/WindowDefinition.h"
#include "services/consent/AConsentPlatform.h"

namespace Orvo::Consent {

namespace Preferences = Engine::Preferences;

static constexpr const char* AnswerKey = "LocalConsentAnswer";

// Asks for consent with a window of the game, and stores the answer on the device. Used if no external consent platform is available.
class LocalConsentPlatform : public AConsentPlatform {
public:
    static void Describe(Engine::TypeBuilder<LocalConsentPlatform>& type) { type.Field<&LocalConsentPlatform::_form>().Needed(); }

    Engine::Task<> Update() override { co_return; }

    Engine::Task<> ShowForm() override {
        std::optional<bool> answer = co_await View::AskPlayer(_form.Get());
        if (!answer) co_return;
        Preferences::SetInt(AnswerKey, *answer);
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
