#include "framework/ui/window/WindowController.h"

#include "engine/objects/Names.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Orvo::View {

std::string UnfitContext(const Core::Param& context, const std::type_info& required) {
    return fmt::format("Context of type {} cannot be used for this window. Required {}!",
                       context ? Engine::ShortName(context.Type()) : "NULL", Engine::ShortName(required));
}

static const Engine::Described<WindowController<>> described;

void WindowController<void>::Describe(Engine::TypeBuilder<WindowController>& type) {
    type.FormerName("WindowController").Base<BaseWindowController>();
}

void WindowController<void>::PrepareToOpenWindow(const Core::Param& context) {
    if (context) Debug::LogError(fmt::format("Context was expected empty, given {}!", Engine::ShortName(context.Type())), this);
    PrepareToOpenWindow();
}

}  // namespace Orvo::View
