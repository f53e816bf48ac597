#pragma once

#include "framework/ui/window/BaseWindowController.h"

namespace Orvo::View {

class AWindowController : public BaseWindowController {
public:
    // Returns the required type of context, or null if the window needs none.
    virtual const std::type_info* ContextType() const = 0;

protected:
    virtual Core::Param DefaultContext() const { return {}; }
};

std::string UnfitContext(const Core::Param& context, const std::type_info& required);

// The base of game windows. A window is opened with a TContext, or with its default context:
//
//     class OfferWindow : public WindowController<Offer> {
//         void PrepareToOpenWindow(const Offer& offer) override;
//     };
template <class TContext = void>
class WindowController : public AWindowController {
public:
    const std::type_info* ContextType() const override { return &typeid(TContext); }

protected:
    // TContext, or const TContext for plain values, because a window only has a copy of them.
    using Context = std::remove_pointer_t<decltype(Core::Param().Get<TContext>())>;

    virtual void PrepareToOpenWindow(Context&) {}
    // Returns the context. The reference is valid until the window is opened again. Throws if there is no context.
    Context& CurrentContext() const {
        Context* context = _currentContext.Get<TContext>();
        if (!context) Engine::ThrowMissing(typeid(TContext), HasContext());
        return *context;
    }
    bool HasContext() const { return static_cast<bool>(_currentContext); }

    void PrepareToOpenWindow(const Core::Param& context) final {
        _currentContext = context ? context : DefaultContext();
        if (!_currentContext.Get<TContext>()) throw std::invalid_argument(UnfitContext(context, typeid(TContext)));
        PrepareToOpenWindow(CurrentContext());
    }

private:
    Core::Param _currentContext;
};

// The base of windows without a context. It can be used directly for windows that need no code of their own.
template <>
class WindowController<void> : public AWindowController {
public:
    static void Describe(Engine::TypeBuilder<WindowController>& type);
    const std::type_info* ContextType() const override { return nullptr; }

protected:
    virtual void PrepareToOpenWindow() {}
    void PrepareToOpenWindow(const Core::Param& context) final;
};

}  // namespace Orvo::View
