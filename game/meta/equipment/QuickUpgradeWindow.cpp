#include "game/meta/equipment/QuickUpgradeWindow.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/economy/displays/CurrencyDisplays.h"

namespace Entities::Equipment {

using Orvo::Core::AGame;
using Window = QuickUpgradeWindowController;

void Window::OnCreate() {
    if (_upgradeButton) _upgradeButton->Clicked.AddListener({this, &Window::OnUpgradeClicked});
    WindowController::OnCreate();
}

void Window::PrepareToOpenWindow() {
    auto& equipment = *AGame::Service<SocketedEquipmentManager>();
    _order = equipment.RecalculateOrder();
    Level::SetNumber(_currentPowerText, static_cast<int>(std::nearbyint(equipment.HeroPower().CurrentValue())));
    Level::SetNumber(_powerText, static_cast<int>(std::nearbyint(equipment.GetFutureHeroPower(_order))));
    Level::SetToggle(_toggleEmpty, _order.LevelsToAdd.empty());
    if (_priceDisplay && !_order.TotalCost.empty()) _priceDisplay->SetAmount(_order.TotalCost.front());
}

// The button can still be touched while the window closes.
void Window::OnUpgradeClicked() {
    bool isDone = AGame::Service<SocketedEquipmentManager>()->TryExecuteQuickUpgradeOrder(std::exchange(_order, {}));
    CloseWindow(isDone);
}

#define WINDOW(name) type.Field(#name, &Window::_##name);
void Window::Describe(Engine::TypeBuilder<Window>& type) {
    type.Base<BaseWindowController>();
    WINDOW(upgradeButton) WINDOW(currentPowerText) WINDOW(powerText) WINDOW(priceDisplay) WINDOW(toggleEmpty)
}
#undef WINDOW
static const Engine::Described<Window> window;

}  // namespace Entities::Equipment
