#pragma once

#include "framework/core/presentation/visuals/AVisualPreset.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"

// Pictures of the web as part of how a thing looks.
namespace Orvo::VisualPresets {

class DynamicSpriteVisualID : public ABaseVisualID {};

// Gives an ID the address of its picture.
class DynamicSpriteVisualPreset : public AVisualPreset<DynamicSpriteVisualID, std::string, 30> {
public:
    static constexpr std::string_view SaveName = "DynamicSpriteVisualPreset";
};

// Shows it in a DynamicSpriteDisplay.
class DynamicSpriteVisualSwitcher : public AVisualSwitcher {
    void ApplyValue(Engine::Component& target, const VisualValue& value, const ABaseVisualID& visualID) override;
};

}  // namespace Orvo::VisualPresets
