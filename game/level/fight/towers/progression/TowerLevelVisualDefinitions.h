#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/core/presentation/visuals/VisualPresetBundle.h"

namespace Entities::Level {

// How towers look by the level that they have come to.
class TowerLevelVisualDefinitions : public Engine::DataSheet {
public:
    static void Describe(Engine::TypeBuilder<TowerLevelVisualDefinitions>& type);
    // Whatever lies beyond the last one looks like that. None where there are none.
    const Orvo::VisualPresets::VisualPresetBundle* GetForLevel(int level) const;

private:
    std::vector<Orvo::VisualPresets::VisualPresetBundle> _visualPresetBundlePerLevel;  // from level 1 on
};

}  // namespace Entities::Level
