/*
 * Ties each kind of visual ID to a value type and a sort number, while the shared template does
 * the rest. Lower numbers come first when a bundle sorts its presets, so a later preset can
 * replace what an earlier one showed for the same ID.
 */
#pragma once

#include "engine/content/AssetReference.h"
#include "framework/core/localization/LocalizedString.h"
#include "framework/core/presentation/ColorGradient.h"
#include "framework/core/presentation/visuals/AVisualPreset.h"

// All kinds of visual presets. Async presets refer to assets that are loaded when they are shown.
namespace Orvo::VisualPresets {

class StringVisualPreset : public AVisualPreset<StringVisualID, std::string, 9> {};
class LocalizedStringVisualPreset : public AVisualPreset<StringVisualID, Localization::EngineLocalizedString, 10> {};
class LocalizedParamLocStringVisualPreset : public AVisualPreset<LocalizedParamVisualID, Localization::EngineLocalizedString, 12> {
public:
    // Saves identify the preset by this text, so a new text would no longer match what older saves
    // contain.
    static constexpr std::string_view SaveName = "LocParamLocStrVisP";
};
class LocalizedParamStringVisualPreset : public AVisualPreset<LocalizedParamVisualID, std::string, 12> {
public:
    static constexpr std::string_view SaveName = "LocStringParamVisP";
};
class ColorVisualPreset : public AVisualPreset<ColorVisualID, Engine::Color, 20> {};
class GradientVisualPreset : public AVisualPreset<GradientVisualID, DataStructures::ColorGradient, 20> {};
class SpriteVisualPreset : public AVisualPreset<SpriteVisualID, Engine::Ref<Engine::Sprite>, 30> {};
// At 31 it follows the direct sprites at 30, so if both assign the same SpriteVisualID, the asset
// reference is applied last.
class AsyncSpriteVisualPreset : public AVisualPreset<SpriteVisualID, Engine::AssetReference<Engine::Sprite>, 31> {};
class MaterialVisualPreset : public AVisualPreset<MaterialVisualID, Engine::Ref<Engine::Material>, 40> {};
class AsyncMaterialVisualPreset : public AVisualPreset<MaterialVisualID, Engine::AssetReference<Engine::Material>, 41> {};
class PrefabVisualPreset : public AVisualPreset<PrefabVisualID, Engine::Ref<Engine::StageObject>, 50> {};
class AsyncPrefabVisualPreset : public AVisualPreset<PrefabVisualID, Engine::AssetReference<Engine::StageObject>, 51> {};

}  // namespace Orvo::VisualPresets
