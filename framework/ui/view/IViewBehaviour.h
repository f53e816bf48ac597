#pragma once

#include <vector>

#include "engine/objects/Ref.h"

namespace Orvo::View {

class ABaseViewBehaviour;

enum class ShowState { Undefined = 0, Hidden = 1, Showing = 2, Shown = 3, Hiding = 4 };

// Who links a view to its parent: itself, the parent's list, or another component.
enum class ViewBehaviourLinkType { Dynamic = 0, Manual = 1, External = 2 };

class IViewBehaviour {
public:
    virtual ~IViewBehaviour() = default;
};

class IChildViewBehaviour : public virtual IViewBehaviour {
public:
    virtual ViewBehaviourLinkType LinkType() const = 0;
    virtual void SetLinkType(ViewBehaviourLinkType type) = 0;
};

class IParentViewBehaviour : public virtual IViewBehaviour {
public:
    // Children that the parent links itself, before any that link themselves; empty once it has.
    virtual std::vector<Engine::Ref<ABaseViewBehaviour>>& ManualChildViewBehaviours() = 0;
    // True when it was linked already.
    virtual bool LinkViewBehavior(ABaseViewBehaviour& view) = 0;
    virtual bool UnlinkViewBehavior(ABaseViewBehaviour& view) = 0;
    virtual bool IsViewBehaviorLinked(const ABaseViewBehaviour& view) const = 0;
};

class IChildParentViewBehaviour : public virtual IParentViewBehaviour, public virtual IChildViewBehaviour {};

// The root view of a screen.
class IScreenRootViewBehaviour : public virtual IParentViewBehaviour {};

// A window or a screen: what drives a whole tree of views.
class IMasterViewBehaviour : public virtual IParentViewBehaviour {};

class IChildScreenRootViewBehaviour : public virtual IScreenRootViewBehaviour, public virtual IChildParentViewBehaviour {
public:
    virtual void FindAndLinkToScreenController() = 0;
};

}  // namespace Orvo::View
