#pragma once

#include <optional>
#include <string>
#include <string_view>

namespace Engine {
class Sprite;
}

// Icons for those who build the game. A name says by its beginning where the icon lies: "pv_gear" is one of the menu's, "cn_world/moon" any of the game's.
namespace Orvo::External {

enum class EditorIconsBundle { Propview = 0, Custom = 1, FontAwesome = 2 };

class EditorIconsUtils {
public:
    static std::string_view GetPrefix(EditorIconsBundle editorIconsBundle);
    struct Match {
        EditorIconsBundle Bundle;
        std::string_view NameWithoutPrefix;
    };
    static std::optional<Match> TryMatchPrefix(std::string_view name);
};

struct ScriptIconAttribute {
    ScriptIconAttribute() = default;
    explicit ScriptIconAttribute(std::string_view name);
    // None for a name that says nothing of its place, and for a bundle that this machine lacks.
    Engine::Sprite* Load() const;

    std::optional<EditorIconsBundle> Bundle;
    std::string IconName;
};

}  // namespace Orvo::External
