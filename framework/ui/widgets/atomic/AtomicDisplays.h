#pragma once

#include "framework/core/collections/Params.h"
#include "framework/ui/view/AViewBehaviour.h"

// Shows an object with several small displays. Each of them shows the part that it supports, such as the name or the icon.
//
//     _details->DisplayObject(&tower);
namespace Orvo::CustomUI {

class IAtomicDisplay {
public:
    virtual ~IAtomicDisplay() = default;
    virtual bool CanDisplay(const Core::Param& target) const = 0;
    virtual void DisplayObject(const Core::Param& target) = 0;  // does nothing if it doesn't support the object
};

class ParentAtomicDisplay : public View::AViewBehaviour, public IAtomicDisplay {
public:
    static void Describe(Engine::TypeBuilder<ParentAtomicDisplay>& type);
    bool CanDisplay(const Core::Param& target) const override { return true; }
    void DisplayObject(const Core::Param& target) override;

private:
    std::vector<Engine::Ref<IAtomicDisplay>> _childDisplays;
};

// The base of displays for a class, an interface or a plain value.
template <class T>
class AChildAtomicDisplay : public View::AViewBehaviour, public IAtomicDisplay {
public:
    using Target = std::remove_pointer_t<decltype(std::declval<Core::Param>().Get<T>())>;

    bool CanDisplay(const Core::Param& target) const override { return target.Get<T>(); }
    void DisplayObject(const Core::Param& target) override {
        if (Target* fitting = target.Get<T>()) DisplayTargetType(*fitting);
    }

protected:
    virtual void DisplayTargetType(Target& target) = 0;
};

}  // namespace Orvo::CustomUI
