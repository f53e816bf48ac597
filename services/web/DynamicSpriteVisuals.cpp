/*
 * Puts images from the web into displays when visual presets are applied: Fits accepts the
 * matching pairs of display and ID, and ApplyValue requests the image.
 */
#include "services/web/DynamicSpriteVisuals.h"

#include "engine/types/Type.h"
#include "services/web/WebAssetManager.h"

namespace Orvo::VisualPresets {

bool DynamicSpriteVisualSwitcher::Fits(const Engine::Component& target, const ABaseVisualID& id) const {
    return Engine::Is<DynamicSprites::DynamicSpriteDisplay>(&target) && Engine::Is<DynamicSpriteVisualID>(&id);
}

void DynamicSpriteVisualSwitcher::ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID&) {
    auto* display = Engine::As<DynamicSprites::DynamicSpriteDisplay>(&target);
    const auto* address = value.As<std::string>();
    auto* web = Core::AGame::Service<Utils::WebAssetManager>();
    // Nothing changes if the target has another type, the value isn't a string or the service is
    // missing.
    if (display && address && web) display->SetDynamicSprite(web->GetWebSprite(*address, false));
}

static const Engine::Described<DynamicSpriteVisualID, DynamicSpriteVisualPreset, DynamicSpriteVisualSwitcher> described;

}  // namespace Orvo::VisualPresets
