#pragma once

#include <vector>

#include "engine/objects/Ref.h"

namespace Orvo::View {

class ABaseViewBehaviour;

enum class ShowState { Undefined = 0, Hidden = 1, Showing = 2, Shown = 3, Hiding = 4 };

// Defines how a view is linked to its parent view: by itself (Dynamic), by the list of the parent (Manual), or by another component (External).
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
    // The children that the parent links itself, before all others. The list is empty afterwards.
    virtual std::vector<Engine::Ref<ABaseViewBehaviour>>& ManualChildViewBehaviours() = 0;
    // Links a child view to this view. Returns true if it was already linked.
    virtual bool LinkViewBehavior(ABaseViewBehaviour& view) = 0;
    virtual bool UnlinkViewBehavior(ABaseViewBehaviour& view) = 0;
    virtual bool IsViewBehaviorLinked(const ABaseViewBehaviour& view) const = 0;
};

class IChildParentViewBehaviour : public virtual IParentViewBehaviour, public virtual IChildViewBehaviour {};

// The root view of a screen.
class IScreenRootViewBehaviour : public virtual IParentViewBehaviour {};

// The controller of a window or a screen, which is the root of a tree of views.
class IMasterViewBehaviour : public virtual IParentViewBehaviour {};

class IChildScreenRootViewBehaviour : public virtual IScreenRootViewBehaviour, public virtual IChildParentViewBehaviour {
public:
    virtual void FindAndLinkToScreenController() = 0;
};

}  // namespace Orvo::View
