#pragma once

#include "engine/objects/Component.h"
#include "engine/objects/Ref.h"
#include "engine/tasks/Task.h"
#include "engine/types/TypeFwd.h"

namespace Engine {
class Button;
}
namespace Orvo::View {
class ScreenDefinition;
class WindowDefinition;
}  // namespace Orvo::View

namespace Entities::Global {

// Where something that players touch takes them. A list of these is followed to its end, whatever closes on the way.
class ANavigationDestination {
public:
    static void Describe(Engine::TypeBuilder<ANavigationDestination>& type);
    virtual ~ANavigationDestination() = default;
    virtual bool IsValid() const = 0;
    virtual Engine::Task<> Navigate() = 0;

protected:
    void CloseWindows() const;

private:
    bool _closeActiveWindows = false;
};
using NavigationDestinations = std::vector<std::shared_ptr<ANavigationDestination>>;

// What a screen may be opened with, such as the tab that it begins on.
class AScreenParameter : public Engine::Tracked {
public:
    virtual ~AScreenParameter() = default;
};

class ScreenNavigationDestination : public ANavigationDestination {
public:
    static void Describe(Engine::TypeBuilder<ScreenNavigationDestination>& type);
    bool IsValid() const override { return static_cast<bool>(_screenDefinition); }
    Engine::Task<> Navigate() override;

private:
    Engine::Ref<Orvo::View::ScreenDefinition> _screenDefinition;
    std::vector<std::shared_ptr<AScreenParameter>> _parameters;
};

class WindowNavigationDestination : public ANavigationDestination {
public:
    static void Describe(Engine::TypeBuilder<WindowNavigationDestination>& type);
    bool IsValid() const override { return static_cast<bool>(_windowDefinition); }
    Engine::Task<> Navigate() override;

private:
    Engine::Ref<Orvo::View::WindowDefinition> _windowDefinition;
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

// The way goes on without the button, whose window may close.
Engine::Task<> NavigateTo(NavigationDestinations destinations);

}  // namespace Entities::Global
