#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/localization/ABaseNumberFormatterDefinition.h"
#include "framework/economy/currencies/CurrencyDefinitions.h"
#include "framework/economy/displays/CurrencyDisplays.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/widgets/lists/DynamicStageObjectList.h"
#include "framework/ui/window/WindowController.h"
#include "game/meta/equipment/EquipmentDisplays.h"
#include "game/meta/equipment/QuickUpgradeOrder.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;

// Asks the player to confirm all affordable upgrades, and shows the resulting levels and power.
class QuickUpgradeWindowController : public Orvo::View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<QuickUpgradeWindowController>& type) {
        using Self = QuickUpgradeWindowController;
        type.Base<BaseWindowController>();
        type.Fields<&Self::_upgradeButton, &Self::_currentPowerText, &Self::_powerText, &Self::_numberFormatter, &Self::_priceDisplay,
                    &Self::_furtherPriceDisplays, &Self::_itemDisplays, &Self::_toggleEmpty>();
    }

protected:
    void OnCreate() override {
        if (_upgradeButton) _upgradeButton->Clicked.AddListener({this, &QuickUpgradeWindowController::OnUpgradeClicked});
        WindowController::OnCreate();
    }
    void PrepareToOpenWindow() override {
        auto& equipment = *AGame::Service<SocketedEquipmentManager>();
        _order = QuickUpgradeOrder::Calculate(equipment);
        auto showPower = [&](const Orvo::View::TextRef& text, const QuickUpgradeOrder& order) {
            Orvo::View::SetText(text, Orvo::Localization::FormatNumber(std::nearbyint(order.GetFutureHeroPower(equipment)), _numberFormatter.Get()));
        };
        showPower(_currentPowerText, {});
        showPower(_powerText, _order);
        Orvo::View::SetToggle(_toggleEmpty, _order.IsEmpty());
        ShowPrices();
        ShowItems(equipment);
    }

private:
    // Shows the price in coins on the button, and the others above it.
    void ShowPrices() {
        std::vector<Orvo::Currencies::CurrencyAmount> prices = _order.TotalCost();
        const auto* globalData = Orvo::Currencies::CurrencyGlobalData::Instance();
        std::ranges::stable_partition(prices, [&](const auto& price) { return globalData && price.Definition() == globalData->SoftCurrency.Get(); });
        if (_priceDisplay && !prices.empty()) _priceDisplay->SetAmount(prices.front());
        if (!_furtherPriceDisplays.Template()) return;
        int furtherPriceCount = std::max(static_cast<int>(prices.size()) - 1, 0);
        _furtherPriceDisplays.UpdateActiveStates(furtherPriceCount);
        for (int i = 0; i < furtherPriceCount; ++i) _furtherPriceDisplays[i].SetAmount(prices[i + 1]);
    }
    void ShowItems(const SocketedEquipmentManager& equipment) {
        if (!_itemDisplays.Template()) return;
        const auto& levels = _order.Levels();
        _itemDisplays.UpdateActiveStates(static_cast<int>(levels.size()));
        for (std::size_t i = 0; i < levels.size(); ++i) {
            EquipmentItemTypeDefinition& item = *levels[i].first;
            _itemDisplays[static_cast<int>(i)].ShowUnchanging(item, _order.GetLevelAfterUpgrade(item, equipment));
        }
    }
    // Buys all upgrades and closes the window. _order is emptied first, because the button may stay active for a moment: if another window is just
    // opening, this one closes after it. Further taps then buy nothing.
    void OnUpgradeClicked() {
        bool isDone = std::exchange(_order, {}).TryExecute(*AGame::Service<SocketedEquipmentManager>());
        CloseWindow(isDone);
    }

    Engine::Ref<Engine::Button> _upgradeButton;
    Orvo::View::TextRef _currentPowerText;
    Orvo::View::TextRef _powerText;
    Engine::Ref<Orvo::Localization::ABaseNumberFormatterDefinition> _numberFormatter;  // the format of the power
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _priceDisplay;
    Orvo::CustomUI::DynamicStageObjectList<Orvo::Currencies::CurrencyDisplay> _furtherPriceDisplays;  // the sketches
    Orvo::CustomUI::DynamicStageObjectList<EquipmentItemDisplay> _itemDisplays;                       // the upgraded items with their new levels
    Orvo::View::ToggleRef _toggleEmpty;                                                               // on if the player can't pay for any upgrade
    QuickUpgradeOrder _order;                                                                         // empty after it was executed
};

}  // namespace Entities::Equipment
