#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/IBackKeyHandler.h"

namespace Orvo::CustomUI {

// A menu that opens and closes with its button. The back key closes it, too. It is closed whenever its screen is shown.
class BurgerMenuController : public View::AViewBehaviour, public View::IBackKeyHandler {
public:
    static void Describe(Engine::TypeBuilder<BurgerMenuController>& type);
    bool IsOpen() const { return _isOpen; }
    void ToggleMenu(bool open, bool immediate = false);
    void HandleBackKeyPress() override { Close(); }

protected:
    void OnCreate() override;
    void OnShow() override;
    void OnHide() override;

private:
    void OnButtonClicked() { ToggleMenu(!_isOpen); }
    void Close() { ToggleMenu(false); }

    Engine::Ref<Engine::Button> _button;
    std::vector<Engine::Ref<Engine::Button>> _closeButtons;  // also close the menu: buttons around it, and its entries that open something else
    View::ToggleRef _menu;
    bool _isOpen = false;
};

}  // namespace Orvo::CustomUI
