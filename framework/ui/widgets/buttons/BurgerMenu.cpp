#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/view/OptionalWidgets.h"
#include "framework/ui/window/IBackKeyHandler.h"

namespace Orvo::CustomUI {

// A menu that opens and closes with its button. The back key closes it, too. It is closed whenever its screen is shown.
class BurgerMenuController : public View::AViewBehaviour, public View::IBackKeyHandler {
public:
    static void Describe(Engine::TypeBuilder<BurgerMenuController>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&BurgerMenuController::_button>().Needed();
        type.Field<&BurgerMenuController::_closeButtons>();
        type.Field<&BurgerMenuController::_menu>().Needed();
    }
    bool IsOpen() const { return _isOpen; }
    void ToggleMenu(bool open, bool immediate = false) {
        _isOpen = open;
        View::SetToggle(_menu, open, immediate);
        if (auto* screens = Core::AGame::Service<View::ScreenManager>()) screens->SetTakesBackKey(*this, open);
    }
    void HandleBackKeyPress() override { Close(); }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        if (_button) _button->Clicked.AddListener({this, &BurgerMenuController::OnButtonClicked});
        for (const auto& button : _closeButtons) {
            if (button) button->Clicked.AddListener({this, &BurgerMenuController::Close});
        }
    }
    void OnShow() override {
        AViewBehaviour::OnShow();
        ToggleMenu(false, true);
    }
    void OnHide() override {
        ToggleMenu(false, true);
        AViewBehaviour::OnHide();
    }

private:
    void OnButtonClicked() { ToggleMenu(!_isOpen); }
    void Close() { ToggleMenu(false); }

    Engine::Ref<Engine::Button> _button;
    std::vector<Engine::Ref<Engine::Button>> _closeButtons;  // also close the menu: buttons around it, and its entries that open something else
    View::ToggleRef _menu;
    bool _isOpen = false;
};

}  // namespace Orvo::CustomUI
