#include "framework/economy/displays/CurrencyControllerChangeSound.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/text/StringExtensions.h"

namespace Orvo::Currencies {

void CurrencyControllerChangeSound::Describe(Engine::TypeBuilder<CurrencyControllerChangeSound>& type) {
    type.FormerName("CustomCurrencyControllerChangeSound");
}
static const Engine::NeedsComponent<CurrencyControllerChangeSound, CurrencyController> soundNeedsCurrency;

void CurrencyControllerChangeSound::OnCreate() {
    _currencyController = GetComponent<CurrencyController>();
    if (_currencyController) _currencyController->OnIntCurrencyChange.AddListener({this, &CurrencyControllerChangeSound::OnChange});
}

void CurrencyControllerChangeSound::OnChange(const CurrencyChange& change) {
    const ABaseCurrencyDefinition* currency = _currencyController->CurrencyDefinition();
    if (!currency) return;
    const std::string& sound = change.ChangeDelta >= 0 ? currency->IncreaseSound() : currency->DecreasedSound();
    if (!Core::StringExtensions::IsNullEmptyOrWhitespace(sound)) PlaySound(sound);
}

void CurrencyControllerChangeSound::PlaySound(const std::string& sound) { Audio::ISoundManager::Play(sound); }

}  // namespace Orvo::Currencies
