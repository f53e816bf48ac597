#pragma once

#include "framework/ui/view/ABaseViewBehaviour.h"

namespace Orvo::View {

// A view that owns others: it shows and hides them in the order in which they were linked, and itself after them.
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
    // False when another pass has overtaken it, so that what follows on it has passed.
    bool RunPass(Pass pass, std::string_view name);
    void OnLinkedBehaviorDestroyed(ABaseViewBehaviour& view);
    std::string Place(std::string_view operation) const;

    std::vector<Engine::Ref<ABaseViewBehaviour>> _manualChildViewBehaviours;
    std::vector<Engine::Ref<ABaseViewBehaviour>> _linkedViewBehaviors;
    std::size_t _currentIndex = 0;  // of the running pass; a nested one starts it anew
    unsigned _passes = 0;
    bool _initialized = false;
    bool _stateChangeInProgress = false;
};

// A panel: a parent that has a parent of its own.
class ParentViewBehaviour : public LinkedView<ABaseParentViewBehaviour, IChildParentViewBehaviour> {
public:
    static void Describe(Engine::TypeBuilder<ParentViewBehaviour>& type);
};

// A root that shows itself and its tree whenever it is enabled.
class ParentViewBehaviourEnable : public ABaseParentViewBehaviour {
protected:
    void OnEnable() override;

private:
    void ThisClassShouldNotBeInheritedDirectly() final {}
};

}  // namespace Orvo::View
