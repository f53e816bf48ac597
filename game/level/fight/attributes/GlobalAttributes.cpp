/*
 * Fills and describes one reference per attribute listed in StatTable.h. The table is included
 * once in each function, with ATTRIBUTE defined anew, so a new row there reaches both the lookup
 * and the description.
 */
#include "game/level/fight/attributes/GlobalAttributes.h"

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"

namespace Entities::Level {

// Returns the ID of an attribute: "coneAngle" for ConeAngle.
static std::string IDOf(std::string_view name) {
    // Only the first letter changes, and the name must not be empty.
    std::string id(name);
    id.front() = static_cast<char>(std::tolower(id.front()));
    return id;
}

void GlobalAttributes::PlayModeStarted() {
    auto take = [this](Engine::Ref<Definition>& attribute, const std::string& id) {
        // A definition found by ID replaces the stored reference. Otherwise the stored one stays,
        // and the error is logged only if that is null too.
        if (_definitions && _definitions->ContainsDefinition(id)) attribute = _definitions->GetDefinition(id);
        if (!attribute) Debug::LogError(fmt::format("[GlobalAttributes] There is no attribute \"{}\"", id), this);
    };
// For ConeAngle, this expands to take(_ConeAngle, IDOf("ConeAngle")), which looks up "coneAngle".
#define ATTRIBUTE(name) take(_##name, IDOf(#name));
#include "game/level/fight/attributes/StatTable.h"
}

// Describes a field for each attribute, because older data contains a reference to each of them. formerNames has the names of attributes that were
// renamed.
void GlobalAttributes::Describe(Engine::TypeBuilder<GlobalAttributes>& type) {
    static const std::map<std::string_view, std::string> formerNames = {
        {"AttackDuration", "Duration"},
        {"RelativeRange", "Range"},
        {"HitModifierChance", "ApplyEffectChance"},
        {"SplashRadiusMultiplier", "SplashDamageRadiusMultiplier"},
        {"SplashDamageMultiplier", "SplashDamageValue"},
        {"DotDamagePerSecond", "DotDamage"},
        {"MaxRelativeProjectileDistance", "MaxProjectileDistance"},
    };
    type.Name("Entities.Level.GlobalAttributes");
    type.Field<&GlobalAttributes::_definitions>();
    auto describe = [&](std::string_view name, Engine::Ref<Definition> GlobalAttributes::* attribute) {
        auto former = formerNames.find(name);
        // RelativeRange gets the former name "Range"; an attribute that isn't in the map gets its
        // own name.
        type.Field(name, attribute).FormerName(former == formerNames.end() ? std::string(name) : former->second);
    };
#define ATTRIBUTE(name) describe(#name, &GlobalAttributes::_##name);
#include "game/level/fight/attributes/StatTable.h"
}

}  // namespace Entities::Level
