#pragma once

#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/WindowController.h"
#include "game/meta/equipment/QuickUpgradeOrder.h"

namespace Engine {
class Button;
}
namespace Orvo::Currencies {
class CurrencyDisplay;
}

namespace Entities::Equipment {

// Asks the player to confirm all affordable upgrades, and shows the resulting power.
class QuickUpgradeWindowController : public Orvo::View::WindowController<> {
public:
    static void Describe(Engine::TypeBuilder<QuickUpgradeWindowController>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow() override;

private:
    void OnUpgradeClicked();

    Engine::Ref<Engine::Button> _upgradeButton;
    Orvo::View::TextRef _currentPowerText;
    Orvo::View::TextRef _powerText;
    Engine::Ref<Orvo::Currencies::CurrencyDisplay> _priceDisplay;
    Orvo::View::ToggleRef _toggleEmpty;  // on if the player can't pay for any upgrade
    QuickUpgradeOrder _order;       // empty after it was executed
};

}  // namespace Entities::Equipment
