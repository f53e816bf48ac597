#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "engine/Fwd.h"

// Icons for developers. The beginning of a name defines the location of the icon: "pv_gear" is an icon of the menu, "cn_world/moon" any sprite of the
// game.
namespace Orvo::External {

enum class EditorIconsBundle { Propview = 0, Custom = 1, FontAwesome = 2 };

namespace EditorIconsUtils {

std::string_view GetPrefix(EditorIconsBundle editorIconsBundle);
struct Match {
    EditorIconsBundle Bundle;
    std::string_view NameWithoutPrefix;
};
std::optional<Match> TryMatchPrefix(std::string_view name);

}  // namespace EditorIconsUtils

struct ScriptIconAttribute {
    ScriptIconAttribute() = default;
    explicit ScriptIconAttribute(std::string_view name);
    // Returns the sprite of the icon. Returns null if the name doesn't define a location, or if this device doesn't have the bundle.
    Engine::Sprite* Load() const;

    std::optional<EditorIconsBundle> Bundle;
    std::string IconName;
};

}  // namespace Orvo::External
