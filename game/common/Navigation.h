#pragma once

#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"
#include "framework/stats/unlockables/IRequirement.h"
#include "framework/ui/Fwd.h"
#include "framework/ui/screen/ScreenDefinition.h"

// The navigation bar at the bottom of the menu, with a button for each main screen.
namespace Entities::Global {

// A screen with a button on the navigation bar. It can be opened if its requirement is met.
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

private:
    void OnUnlockStateChanged();
    void OnButtonClicked();

    Engine::Ref<NavigationScreenDefinition> _screenDefinition;
    Engine::Ref<Engine::Button> _button;
    Orvo::VisualPresets::VisualSwitcherBundle _visual;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _lockedToggle;
    Engine::Ref<Orvo::InfoBubbles::AInfoBubbleButton> _bubbleButton;  // explains why the screen is locked
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _selectedToggle;
};

// Shows the navigation bar on the screens in _screensWithNavigation, and highlights the button of the current one.
class NavigationController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<NavigationController>& type);
    // Returns true if the screen was opened since the game started.
    bool HasSeen(const std::string& screenId) const { return _seenScreenIds.contains(screenId); }
    // Hides the panel at the upper edge on all screens, or lets each screen decide again.
    void SetTopPanelHidden(bool isHidden);

protected:
    void OnCreate() override;

private:
    void OnScreenWillChange();
    void OnScreenStartChanging(const Orvo::View::ScreenChangingData& change);
    void OnScreenChanged(Orvo::View::IScreenDefinition& screen) { _seenScreenIds.insert(screen.ID()); }
    void OnScreenChangeEnded(bool hasChanged);
    using Screens = std::vector<Engine::Ref<Orvo::View::ScreenDefinition>>;
    static bool IsIn(const Screens& screens, const std::string& screenId);
    void Show(const std::string& screenId, bool immediate);
    void ShowTopPanel();
    void Highlight(const std::string& screenId, bool immediate);

    Engine::Ref<Engine::StageObject> _root;
    Engine::Ref<Engine::StageObject>
        _topPanel;  // shown at the upper edge of the screens that have the navigation bar, except _screensWithoutTopPanel
    std::vector<Engine::Ref<NavigationButton>> _buttons;
    Screens _screensWithNavigation;
    Screens _screensWithoutTopPanel;
    Orvo::Localization::EngineLocalizedString _wayIsBlocked;  // shown if a screen can't be opened
    std::set<std::string> _seenScreenIds;
    bool _hasScreenTopPanel = false;
    bool _isTopPanelHidden = false;
};

}  // namespace Entities::Global
