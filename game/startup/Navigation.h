#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/stats/conditions/ABoolCondition.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "framework/ui/screen/ScreenDefinition.h"

namespace Engine {
class Button;
}
namespace Orvo::InfoBubbles {
class AInfoBubbleButton;
}
namespace Orvo::StateControls {
class AToggleableBehaviour;
}
namespace Orvo::View {
class ScreenChangingData;
}

// The bar at the bottom of the menu, which leads from screen to screen.
namespace Entities::Global {

// A screen that stands on the bar, and is open once the player has come far enough.
class NavigationScreenDefinition : public Orvo::View::FetchableScreenDefinition {
public:
    static void Describe(Engine::TypeBuilder<NavigationScreenDefinition>& type);
    Orvo::Unlockables::IRequirement* UnlockRequirement() const { return _unlockRequirement.get(); }
    bool IsUnlocked() const { return Orvo::Conditions::ConditionExtensions::TryEvaluate(_unlockRequirement); }
    const Orvo::VisualPresets::VisualPresetBundle& Visual() const { return _visual; }

private:
    std::shared_ptr<Orvo::Unlockables::IRequirement> _unlockRequirement;
    Orvo::VisualPresets::VisualPresetBundle _visual;
};

class NavigationButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NavigationButton>& type);
    NavigationScreenDefinition* ScreenDefinition() const { return _screenDefinition.Get(); }
    void SetHighlighted(bool highlighted, bool immediate);

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void OnUnlockStateChanged();
    void OnButtonClicked();

    Engine::Ref<NavigationScreenDefinition> _screenDefinition;
    Engine::Ref<Engine::Button> _button;
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _lockedToggle;
    Engine::Ref<Orvo::InfoBubbles::AInfoBubbleButton> _bubbleButton;  // says why it is locked
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _selectedToggle;
};

// Shows where the player is, and stands only where designers want it.
class NavigationController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NavigationController>& type);
    // Since the game was started.
    bool HasSeen(const std::string& screenId) const { return _seenScreenIds.contains(screenId); }

protected:
    void OnCreate() override;

private:
    void OnScreenWillChange();
    void OnScreenStartChanging(const Orvo::View::ScreenChangingData& change);
    void OnScreenChanged(Orvo::View::IScreenDefinition& screen) { _seenScreenIds.insert(screen.ID()); }
    void OnScreenChangeEnded(bool hasChanged);
    bool IsShownOn(const std::string& screenId) const;
    void Show(const std::string& screenId, bool immediate);
    void Highlight(const std::string& screenId, bool immediate);

    Engine::Ref<Engine::StageObject> _root;
    Engine::Ref<Engine::StageObject> _topPanel;  // what stands at the upper edge of the same screens
    std::vector<Engine::Ref<NavigationButton>> _buttons;
    std::vector<Engine::Ref<Orvo::View::ScreenDefinition>> _screensWithNavigation;
    Orvo::Localization::EngineLocalizedString _wayIsBlocked;  // said when a screen can't be opened
    std::set<std::string> _seenScreenIds;
};

class NavigationScreenSeenCondition : public Orvo::Conditions::ABoolCondition {
public:
    static void Describe(Engine::TypeBuilder<NavigationScreenSeenCondition>& type);

protected:
    bool GetValue() const override;

private:
    std::vector<Engine::Ref<NavigationScreenDefinition>> _screenDefinitions;
};

}  // namespace Entities::Global
