#include "services/consent/LocalConsentPlatform.h"

#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "framework/ui/window/AskPlayer.h"

namespace Orvo::Consent {

namespace Preferences = Engine::Preferences;

static constexpr const char* AnswerKey = "LocalConsentAnswer";

Engine::Task<> LocalConsentPlatform::ShowForm() {
    std::optional<bool> answer = co_await View::AskPlayer(_form.Get());
    if (!answer) co_return;
    Preferences::SetInt(AnswerKey, *answer);
    Preferences::Save();
}

std::optional<bool> LocalConsentPlatform::AllowsPersonalizedAds() const {
    return Preferences::Has(AnswerKey) ? std::optional(Preferences::GetInt(AnswerKey) == 1) : std::nullopt;
}

void LocalConsentPlatform::Describe(Engine::TypeBuilder<LocalConsentPlatform>& type) { type.Field<&LocalConsentPlatform::_form>().Needed(); }

}  // namespace Orvo::Consent
