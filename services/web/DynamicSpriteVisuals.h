#pragma once

#include "framework/core/presentation/visuals/AVisualPreset.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"

// Lets visual presets contain images from the web.
namespace Orvo::VisualPresets {

class DynamicSpriteVisualID : public ABaseVisualID {};

// Assigns the URL of an image to a visual ID.
class DynamicSpriteVisualPreset : public AVisualPreset<DynamicSpriteVisualID, std::string, 30> {
public:
    static constexpr std::string_view SaveName = "DynamicSpriteVisualPreset";
};

// Shows the image in a DynamicSpriteDisplay.
class DynamicSpriteVisualSwitcher : public AVisualSwitcher {
    bool Fits(const Engine::Component& target, const ABaseVisualID& visualID) const override;
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};

}  // namespace Orvo::VisualPresets
