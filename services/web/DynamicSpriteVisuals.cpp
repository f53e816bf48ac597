#include "services/web/DynamicSpriteVisuals.h"

#include "engine/types/Type.h"
#include "services/web/WebAssetManager.h"

namespace Orvo::VisualPresets {

void DynamicSpriteVisualSwitcher::ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID&) {
    auto* display = Engine::As<DynamicSprites::DynamicSpriteDisplay>(&target);
    const auto* address = value.As<std::string>();
    auto* web = Core::AGame::Service<Utils::WebAssetManager>();
    if (display && address && web) display->SetDynamicSprite(web->GetWebSprite(*address, false));
}

static const Engine::Described<DynamicSpriteVisualID, DynamicSpriteVisualPreset, DynamicSpriteVisualSwitcher> described;

}  // namespace Orvo::VisualPresets
