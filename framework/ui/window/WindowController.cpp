/*
 * Completes the window controllers that take no context: it words the error for an unfit context,
 * checks in content that a window without code can be closed, and handles a context that such a
 * window doesn't expect.
 */
#include "framework/ui/window/WindowController.h"

#include "engine/content/AssetReview.h"
#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/WindowButtons.h"

namespace Orvo::View {

std::string UnfitContext(const Core::Param& context, const std::type_info& required) {
    return fmt::format("Context of type {} cannot be used for this window. Required {}!", context ? Engine::ShortName(context.Type()) : "NULL",
                       Engine::ShortName(required));
}

static const Engine::Described<WindowController<>> described;

// Checks that windows without code can be closed. Derived windows can close themselves.
static const Engine::Reviewed<WindowController<>> reviewed([](const WindowController<>& window, Engine::AssetReview& review) {
    const Engine::StageObject& object = window.GetObject();
    // The comparison of typeid matches the exact type, so derived classes are skipped, and so are
    // windows on an object with a parent.
    if (typeid(window) != typeid(WindowController<>) || object.Parent()) return;
    if (object.GetComponentsInChildren<CloseWindowButton>(true).empty())
        review.Report(
            "Players can't close this window. Add a CloseWindowButton to one of its buttons, or add { \"template\": \"templates/ui/close\" }.",
            object.Name());
});

void WindowController<void>::Describe(Engine::TypeBuilder<WindowController>& type) {
    type.FormerName("WindowController").Base<BaseWindowController>();
}

void WindowController<void>::PrepareToOpenWindow(const Core::Param& context) {
    // An unexpected context is logged and ignored, and the preparation goes on.
    // WindowController<TContext> throws for an unfit context instead.
    if (context) Debug::LogError(fmt::format("Context was expected empty, given {}!", Engine::ShortName(context.Type())), this);
    PrepareToOpenWindow();
}

}  // namespace Orvo::View
