#pragma once

#include "framework/ui/view/ABaseViewBehaviour.h"

namespace Orvo::View {

// A view that contains other views. It shows and hides them in the order in which they were linked, and then itself.
class ABaseParentViewBehaviour : public ABaseViewBehaviour, public virtual IParentViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ABaseParentViewBehaviour>& type);
    std::vector<Engine::Ref<ABaseViewBehaviour>>& ManualChildViewBehaviours() override { return _manualChildViewBehaviours; }
    bool LinkViewBehavior(ABaseViewBehaviour& view) override;
    bool UnlinkViewBehavior(ABaseViewBehaviour& view) override;
    bool IsViewBehaviorLinked(const ABaseViewBehaviour& view) const override;
    void OnLinked(IParentViewBehaviour* parentView) override;

protected:
    void SendGameEventInternal(std::string_view eventID, const std::any& param) override;
    void OnShowInternal() override;
    void OnHideInternal() override;
    void OnCreate() override;
    void OnDestroy() override;

private:
    using Pass = void (ABaseViewBehaviour::*)(IParentViewBehaviour*);

    void Init();
    void Link(ABaseViewBehaviour& view);
    // Shows or hides all linked views. Returns false if a newer pass has started in the meantime, because the result of this one is outdated then.
    bool RunPass(Pass pass, std::string_view name);
    void OnLinkedBehaviorDestroyed(ABaseViewBehaviour& view);
    std::string Place(std::string_view operation) const;

    std::vector<Engine::Ref<ABaseViewBehaviour>> _manualChildViewBehaviours;
    std::vector<Engine::Ref<ABaseViewBehaviour>> _linkedViewBehaviors;
    std::size_t _currentIndex = 0;  // index of the next linked view in the loop that shows or hides them; a nested loop resets it
    unsigned _passes = 0;
    bool _initialized = false;
    bool _stateChangeInProgress = false;
};

// A panel: a parent view that has a parent view itself.
class ParentViewBehaviour : public LinkedView<ABaseParentViewBehaviour, IChildParentViewBehaviour> {
public:
    static void Describe(Engine::TypeBuilder<ParentViewBehaviour>& type);
};

// A root view that shows itself and its children whenever it is enabled.
class ParentViewBehaviourEnable : public ABaseParentViewBehaviour {
protected:
    void OnEnable() override;

private:
    void ThisClassShouldNotBeInheritedDirectly() final {}
};

}  // namespace Orvo::View
