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

// Asks whether to spend all that can be spent on levels, and shows the power that they would bring.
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
    Orvo::View::ToggleRef _toggleEmpty;  // there is nothing that the player can pay for
    QuickUpgradeOrder _order;       // empty when it is done
};

}  // namespace Entities::Equipment
