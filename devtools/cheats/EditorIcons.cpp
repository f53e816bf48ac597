/*
 * Turns a prefixed icon name into a bundle and the path of a sprite. The constructor splits the
 * name once, and Load builds the path from the two parts.
 */
#include "devtools/cheats/EditorIcons.h"

#include <stdexcept>

#include "engine/content/Assets.h"
#include "engine/draw/Sprite.h"

namespace Orvo::External {

// TryMatchPrefix searches only this array. A new bundle must be added here and in GetPrefix, or
// its names count as names without a prefix.
static constexpr EditorIconsBundle bundles[] = {EditorIconsBundle::Propview, EditorIconsBundle::Custom, EditorIconsBundle::FontAwesome};

std::string_view EditorIconsUtils::GetPrefix(EditorIconsBundle editorIconsBundle) {
    switch (editorIconsBundle) {
        case EditorIconsBundle::Propview: return "pv_";
        case EditorIconsBundle::Custom: return "cn_";
        case EditorIconsBundle::FontAwesome: return "fa_";
    }
    throw std::out_of_range("editorIconsBundle");
}

std::optional<EditorIconsUtils::Match> EditorIconsUtils::TryMatchPrefix(std::string_view name) {
    for (EditorIconsBundle bundle : bundles) {
        // The rest of the name is a view into the caller's text and must not outlive it. The
        // constructor below copies it into a string.
        if (name.starts_with(GetPrefix(bundle))) return Match{bundle, name.substr(GetPrefix(bundle).size())};
    }
    return std::nullopt;
}

ScriptIconAttribute::ScriptIconAttribute(std::string_view name) : IconName(name) {
    auto prefix = EditorIconsUtils::TryMatchPrefix(name);
    if (!prefix) return;
    Bundle = prefix->Bundle;
    IconName = prefix->NameWithoutPrefix;
}

Engine::Sprite* ScriptIconAttribute::Load() const {
    if (!Bundle || *Bundle == EditorIconsBundle::FontAwesome) return nullptr;
    // "pv_gear" loads "sprites/menu/gear", and "cn_world/moon" loads "sprites/world/moon".
    return Engine::Assets::Load<Engine::Sprite>((*Bundle == EditorIconsBundle::Propview ? "sprites/menu/" : "sprites/") + IconName);
}

}  // namespace Orvo::External
