/*
 * Makes windows definable in content and opens them by their definition. Describe exposes the
 * fields, a static check reports templates without a window controller, and OpenWindow passes the
 * definition itself to the window manager, which returns the detail of the window.
 */
#include "framework/ui/window/WindowDefinition.h"

#include "engine/content/AssetReview.h"
#include "engine/content/Assets.h"
#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/ui/window/BaseWindowController.h"
#include "framework/ui/window/WindowManager.h"

namespace Orvo::View {

static const Engine::Described<WindowDefinitionsProvider> described;
static const Engine::Reviewed<WindowDefinition> reviewed([](const WindowDefinition& window, Engine::AssetReview& review) {
    const std::string location = window.TemplateObjectReference().Key();
    auto* figure = Engine::As<Engine::StageObject>(Engine::Assets::FindLoaded(location));
    // A template that isn't loaded yields null here and is passed over, because its components
    // can't be examined.
    if (figure && !figure->GetComponent<BaseWindowController>())
        review.Report(
            fmt::format("'{}' isn't the template of a window. Begin it with \"template\": \"templates/windows/window\", and add a WindowController.",
                        location),
            "templateObjectReference");
});

void WindowDefinition::Describe(Engine::TypeBuilder<WindowDefinition>& type) {
    using Self = WindowDefinition;
    type.Field("ID", &Self::_ID);
    type.Fields<&Self::_templateObjectReference, &Self::_preloadedAssets, &Self::_preloadSetting, &Self::_poolingBehaviour>();
}

WindowDetail* WindowDefinition::OpenWindow(const Core::Param& context, Engine::Action<WindowReturnData> onClosedCallback,
                                           Engine::Action<WindowDetail&> onOpenedCallback) {
    // The callbacks move on to the manager if there is one. Without it they are discarded and
    // neither is called, so a caller that waits for onClosedCallback must test the result for
    // null.
    if (auto* windows = Core::AGame::Service<WindowManager>()) {
        return windows->OpenWindowOnRoot(this, context, std::move(onClosedCallback), std::move(onOpenedCallback));
    }
    Debug::LogError(fmt::format("[WindowDefinition] There is no window manager yet to open '{}'", _ID), this);
    return nullptr;
}

}  // namespace Orvo::View
