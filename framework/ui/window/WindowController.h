#pragma once

#include "framework/ui/window/BaseWindowController.h"

namespace Orvo::View {

class AWindowController : public BaseWindowController {
public:
    // The kind of context that it takes; none for none.
    virtual const std::type_info* ContextType() const = 0;

protected:
    virtual Core::Param DefaultContext() const { return {}; }
};

std::string UnfitContext(const Core::Param& context, const std::type_info& required);

// What game windows derive from. One is opened with a TContext, or with its default where it has one:
//
//     class OfferWindow : public WindowController<Offer> {
//         void PrepareToOpenWindow(const Offer& offer) override;
//     };
template <class TContext = void>
class WindowController : public AWindowController {
public:
    const std::type_info* ContextType() const override { return &typeid(TContext); }

protected:
    // An object as it is, or a copy of a plain value.
    using Context = std::remove_pointer_t<decltype(Core::Param().Get<TContext>())>;

    virtual void PrepareToOpenWindow(Context&) {}
    // Stays until the next opening.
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

// Opened with nothing. For a window that is nothing but its views it serves as it is.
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
