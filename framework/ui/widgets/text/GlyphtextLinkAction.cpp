/*
 * Finds the link under a click on the text and tells the signal's listeners about it. Then it
 * either opens the link as a web address or hands it to the virtual handler.
 */
#include "framework/ui/widgets/text/GlyphtextLinkAction.h"

#include "engine/content/AssetReview.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Text.h"
#include "framework/core/platform/IPlatform.h"
#include "framework/core/text/Debug.h"

namespace Orvo::Utils {

static const Engine::NeedsComponent<GlyphtextLinkAction, Engine::Text> linksNeedText;

static bool IsAddress(std::string_view link) { return link.starts_with("www.") || link.starts_with("http://") || link.starts_with("https://"); }

void GlyphtextLinkAction::OnPointerClick(Engine::PointerEvent& event) {
    auto* text = GetComponent<Engine::Text>();
    std::string link = text ? text->LinkAt(event.position, Engine::Canvas::CameraOf(GetObject())) : "";
    if (link.empty()) return;
    OnLinkClickedEvent.Dispatch(link);
    if (_openUrlInBrowser && IsAddress(link)) IPlatform::Current().OpenUrl(link.starts_with("www.") ? "https://" + link : link);
    else HandleLinkClick(link);
}

void GlyphtextLinkAction::HandleLinkClick(const std::string& link) { DEBUG_LOG("Custom link handling for: " + link, this); }

void GlyphtextLinkAction::Describe(Engine::TypeBuilder<GlyphtextLinkAction>& type) { type.Field<&GlyphtextLinkAction::_openUrlInBrowser>(); }

}  // namespace Orvo::Utils
