#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "engine/tasks/Task.h"
#include "framework/ui/Fwd.h"

namespace Entities::Global {

// A screen or window to which a button leads. If a button has a list of destinations, they are opened in order.
class ANavigationDestination {
public:
    static void Describe(Engine::TypeBuilder<ANavigationDestination>& type);
    virtual ~ANavigationDestination() = default;
    virtual bool IsValid() const = 0;
    virtual Engine::Task<> Navigate() = 0;

protected:
    void CloseWindows() const;

private:
    bool _closeActiveWindows = false;  // closes all open windows first
};
using NavigationDestinations = std::vector<std::shared_ptr<ANavigationDestination>>;

// A parameter for the opened screen, such as its first tab.
class AScreenParameter : public Engine::Tracked {
public:
    virtual ~AScreenParameter() = default;
};

class ScreenNavigationDestination : public ANavigationDestination {
public:
    static void Describe(Engine::TypeBuilder<ScreenNavigationDestination>& type);
    // Returns false while the screen is locked.
    bool IsValid() const override;
    Engine::Task<> Navigate() override;

private:
    Engine::Ref<Orvo::View::ScreenDefinition> _screenDefinition;  // the screen to open
    std::vector<std::shared_ptr<AScreenParameter>> _parameters;   // passed to the screen unless it is already open, for example to select a tab
};

class WindowNavigationDestination : public ANavigationDestination {
public:
    static void Describe(Engine::TypeBuilder<WindowNavigationDestination>& type);
    bool IsValid() const override { return static_cast<bool>(_windowDefinition); }
    Engine::Task<> Navigate() override;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _windowDefinition;  // the window to open
};

class WindowNavigationButton : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<WindowNavigationButton>& type);
    bool HasValidNavigation() const;

protected:
    void OnCreate() override;

private:
    void TryStartNavigation();

    Engine::Ref<Engine::Button> _navigateButton;
    NavigationDestinations _navigationDestinations;
};

// Opens all valid destinations in order. Doesn't use the clicked button, because a destination may close the window that contains it.
Engine::Task<> NavigateTo(NavigationDestinations destinations);

}  // namespace Entities::Global
