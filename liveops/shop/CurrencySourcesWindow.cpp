/*
 * Fills the window before it opens: the requested currency goes to one display, and the sources
 * found for it go to another.
 */
#include "engine/types/Type.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/economy/displays/RewardInfo.h"
#include "framework/ui/window/WindowController.h"

namespace Entities::Shop {

// Names the places where the player can get a currency that the shop doesn't sell.
class CurrencySourcesWindow : public Orvo::View::WindowController<Orvo::Currencies::ABaseCurrencyDefinition> {
public:
    static void Describe(Engine::TypeBuilder<CurrencySourcesWindow>& type) {
        type.Base<BaseWindowController>().Fields<&CurrencySourcesWindow::_currency, &CurrencySourcesWindow::_sources>();
    }

protected:
    void PrepareToOpenWindow(Orvo::Currencies::ABaseCurrencyDefinition& currency) override {
        _currency->SetCurrencyDefinition(&currency);
        // The sources are looked up by the currency's unique ID, not by the definition itself, so
        // they must be listed under the same ID to appear here.
        _sources->Display(Orvo::Rewards::ResourceSourceDefinitionsTranslator::GetSources(currency.UniqueID()));
    }

private:
    Engine::Ref<Orvo::Currencies::CurrencyDefinitionDisplay> _currency;
    Engine::Ref<Orvo::Rewards::ResourceSourceController> _sources;
};

}  // namespace Entities::Shop
