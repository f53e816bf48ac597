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

// After a battle: of the towers that the player can improve at once, the one that did most. A touch leads to where he does it.
class GrowingTowerButton : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<GrowingTowerButton>& type);

protected:
    void OnCreate() override;
    void OnShow() override;

private:
    void Refresh();
    void OnTowerUpgraded(ATowerDefinition&) { Refresh(); }
    void OnClicked();

    Engine::Ref<Engine::Button> _button;
    ToggleRef _hasTower;
    Orvo::VisualPresets::VisualSwitcherBundle _towerVisual;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
    Engine::Ref<ATowerDefinition> _tower;
};

// After a battle: for how many towers there would still have been room, also under rubble.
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
