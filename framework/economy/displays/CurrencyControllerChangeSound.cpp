/*
 * Listens to the CurrencyController on the same object and turns each reported change into a
 * sound. The currency is looked up at the time of the change, so the sounds stay right if the
 * controller is given another currency.
 */
#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "framework/core/sound/ISoundManager.h"
#include "framework/core/text/StringExtensions.h"
#include "framework/economy/displays/CurrencyDisplays.h"

namespace Orvo::Currencies {

// Plays the currency's sound when its counter rises or falls.
class CurrencyControllerChangeSound : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CurrencyControllerChangeSound>& type) { type.FormerName("CustomCurrencyControllerChangeSound"); }

protected:
    void OnCreate() override {
        _currencyController = GetComponent<CurrencyController>();
        if (_currencyController) _currencyController->OnIntCurrencyChange.AddListener({this, &CurrencyControllerChangeSound::OnChange});
    }
    // Subclasses can override this to play the chosen sound in another way.
    virtual void PlaySound(const std::string& sound) { Audio::ISoundManager::Play(sound); }

private:
    void OnChange(const CurrencyChange& change) {
        const ABaseCurrencyDefinition* currency = _currencyController->CurrencyDefinition();
        if (!currency) return;
        // A change of 0 counts as a rise.
        const std::string& sound = change.ChangeDelta >= 0 ? currency->IncreaseSound() : currency->DecreasedSound();
        // A currency without a sound for this direction stays silent.
        if (!Core::StringExtensions::IsNullEmptyOrWhitespace(sound)) PlaySound(sound);
    }

    Engine::Ref<CurrencyController> _currencyController;
};

// States the dependency on the controller that OnCreate looks up.
static const Engine::NeedsComponent<CurrencyControllerChangeSound, CurrencyController> soundNeedsCurrency;

}  // namespace Orvo::Currencies
