/*
 * Builds the settings of a weapon on first request and keeps them by tier and level.
 * TryGetAttachmentConfig looks up the entry, and MakeAttachmentConfig fills it from a copy of the
 * designers' settings, to which it adds hit modifiers, stats and scopes.
 */
#include "game/level/fight/towers/TowerArms.h"

#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/configs/AttachmentConfig.h"
#include "game/level/fight/towers/progression/TowerLevelOverrides.h"

namespace Entities::Level {

AttachmentConfig* TowerArms::TryGetAttachmentConfig(int tier) {
    const TowerTierData* data = Tower().TryGetTierData(tier);
    if (!data || !BaseConfig()) return nullptr;
    int level = Tower().CurrentLoadoutLevel();
    // The level is part of the key, so the first request after an upgrade builds new settings.
    // Entries of earlier levels stay until ClearConfigs.
    std::shared_ptr<AttachmentConfig>& config = _attachmentConfigs[{tier, level}];
    if (!config) config = MakeAttachmentConfig(*data, level);
    return config.get();
}

std::shared_ptr<AttachmentConfig> TowerArms::MakeAttachmentConfig(const TowerTierData& tier, int level) const {
    std::shared_ptr<AttachmentConfig> config = CopyConfig();
    config->CopyAreas();
    if (auto* weapon = Engine::As<WeaponConfig>(config.get())) {
        HitModifiers hitModifiers = GetRuntimeHitModifiers(level);
        // The list still shares its modifiers with the base settings and the level overrides.
        // Copying them gives each tier and level its own objects.
        for (auto& modifier : hitModifiers) modifier = modifier ? modifier->GetCopy() : nullptr;
        weapon->SetRuntimeHitModifiers(std::move(hitModifiers));
    }
    config->ApplyAttributes(Tower().GetAttributes(level), level, tier.AttributeMultipliers);
    if (!_attributeScopes.empty()) config->ApplyAttributeScopes(_attributeScopes, level);
    return config;
}

// Replaces conflicting modifiers in a copy, so that the definition's own list doesn't change.
HitModifiers TowerArms::GetRuntimeHitModifiers(std::optional<int> level) const {
    auto* weapon = Engine::As<WeaponConfig>(BaseConfig());
    HitModifiers modifiers = weapon ? weapon->BaseHitModifiers() : HitModifiers();
    for (const auto& added : Tower().GetOverridesForLevel(level.value_or(Tower().CurrentLoadoutLevel())).HitModifierOverrides) {
        // This also removes modifiers that an earlier pass of the loop added, so among conflicting
        // overrides the last one wins.
        std::erase_if(modifiers, [&](const auto& present) { return present && present->IsConflictingWith(*added); });
        modifiers.push_back(added);
    }
    return modifiers;
}

}  // namespace Entities::Level
