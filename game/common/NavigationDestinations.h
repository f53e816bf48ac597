#pragma once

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

// Opens all valid destinations in order. Doesn't use the clicked button, because a destination may close the window that contains it.
Engine::Task<> NavigateTo(NavigationDestinations destinations);

}  // namespace Entities::Global
