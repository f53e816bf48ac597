#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"

namespace Entities::Level {

// Frames and colors for towers by their level.
class TowerLevelVisualDefinitions : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<TowerLevelVisualDefinitions>& type);
    // Returns the look of a tower at this level. Levels after the last entry use the last entry. Returns null if the list is empty.
    const Orvo::VisualPresets::VisualPresetBundle* GetForLevel(int level) const;

private:
    std::vector<Orvo::VisualPresets::VisualPresetBundle> _visualPresetBundlePerLevel;  // from level 1 on
};

}  // namespace Entities::Level
