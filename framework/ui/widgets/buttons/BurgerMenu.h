#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"

namespace Orvo::CustomUI {

// A menu that opens and closes with its button. It is closed whenever its screen is shown.
class BurgerMenuController : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<BurgerMenuController>& type);
    bool IsOpen() const { return _isOpen; }
    void ToggleMenu(bool open, bool immediate = false);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void OnButtonClicked() { ToggleMenu(!_isOpen); }
    void Close() { ToggleMenu(false); }

    Engine::Ref<Engine::Button> _button;
    std::vector<Engine::Ref<Engine::Button>> _closeButtons;  // also close the menu: buttons around it, and its entries that open something else
    View::ToggleRef _menu;
    bool _isOpen = false;
};

}  // namespace Orvo::CustomUI
