#pragma once

#include "framework/ui/view/ABaseViewBehaviour.h"

namespace Orvo::View {

// Base of ordinary pieces of UI: override OnShow and OnHide.
class AViewBehaviour : public ABaseViewBehaviour, public virtual IChildViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<AViewBehaviour>& type);
    ViewBehaviourLinkType LinkType() const override { return _link.type; }
    void SetLinkType(ViewBehaviourLinkType type) override { _link.ChangeType(type, *this); }

protected:
    void OnCreate() override;
    void OnParentChanged() override;

private:
    void ThisClassShouldNotBeInheritedDirectly() final {}
    ParentLink _link;
};

}  // namespace Orvo::View
