#include "framework/ui/widgets/buttons/BurgerMenu.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/game/AGame.h"
#include "framework/ui/screen/ScreenManager.h"

namespace Orvo::CustomUI {

void BurgerMenuController::OnCreate() {
    AViewBehaviour::OnCreate();
    if (_button) _button->Clicked.AddListener({this, &BurgerMenuController::OnButtonClicked});
    for (const auto& button : _closeButtons) {
        if (button) button->Clicked.AddListener({this, &BurgerMenuController::Close});
    }
}

void BurgerMenuController::OnShow() {
    AViewBehaviour::OnShow();
    ToggleMenu(false, true);
}

void BurgerMenuController::OnHide() {
    ToggleMenu(false, true);
    AViewBehaviour::OnHide();
}

void BurgerMenuController::ToggleMenu(bool open, bool immediate) {
    _isOpen = open;
    View::SetToggle(_menu, open, immediate);
    if (auto* screens = Core::AGame::Service<View::ScreenManager>()) screens->SetTakesBackKey(*this, open);
}

void BurgerMenuController::Describe(Engine::TypeBuilder<BurgerMenuController>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&BurgerMenuController::_button>().Needed();
    type.Field<&BurgerMenuController::_closeButtons>();
    type.Field<&BurgerMenuController::_menu>().Needed();
}

}  // namespace Orvo::CustomUI
