#pragma once

#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "game/level/view/ui/OptionalWidgets.h"

namespace Engine {
class Button;
}
namespace Orvo::Localization {
class LocalizeStringEvent;
}
namespace Orvo::View {
class WindowDefinition;
}

namespace Entities::Level {

class ATowerDefinition;

// After a battle, shows the tower with the most damage among those that the player can upgrade now. A click opens the window to upgrade it.
class GrowingTowerButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GrowingTowerButton>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();
    void OnClicked();

    Engine::Ref<Engine::Button> _button;
    ToggleRef _hasTower;
    Orvo::VisualPresets::VisualSwitcherBundle _towerVisual;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
    Engine::Ref<ATowerDefinition> _tower;
};

// After a battle, shows the number of empty places on the grid, including places under rubble.
class EmptyPlacesDisplay : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<EmptyPlacesDisplay>& type);

protected:
    void OnShow() override;

private:
    Engine::Ref<Orvo::Localization::LocalizeStringEvent> _text;
    ToggleRef _hasAny;
};

}  // namespace Entities::Level
