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
    _order = QuickUpgradeOrder::Calculate(equipment);
    Level::SetNumber(_currentPowerText, static_cast<int>(std::nearbyint(QuickUpgradeOrder().GetFutureHeroPower(equipment))));
    Level::SetNumber(_powerText, static_cast<int>(std::nearbyint(_order.GetFutureHeroPower(equipment))));
    Level::SetToggle(_toggleEmpty, _order.IsEmpty());
    if (_priceDisplay && !_order.IsEmpty()) _priceDisplay->SetAmount(_order.TotalCost().front());
}

// The button can still be touched while the window closes.
void Window::OnUpgradeClicked() {
    bool isDone = std::exchange(_order, {}).TryExecute(*AGame::Service<SocketedEquipmentManager>());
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
