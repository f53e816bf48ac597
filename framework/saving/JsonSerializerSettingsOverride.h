/*
 * Lets designers' data replace single JSON settings: OverrideSettings takes the settings from the
 * code and returns them with the enabled fields applied.
 */
#pragma once

#include "engine/json/JsonSerializer.h"
#include "framework/core/definitions/ToggleableField.h"

namespace Orvo::Saving {

// Serializer settings that designers can change. If a field is disabled, the setting isn't changed.
struct JsonSerializerSettingsOverride {
    // The former names keep data readable that was written with them, so they must stay when a
    // field is renamed again.
    static void Describe(auto& type) {
        type.template Field<&JsonSerializerSettingsOverride::FailOnUnknownMembers>().FormerName("missingMemberHandling");
        type.template Field<&JsonSerializerSettingsOverride::SkipNone>().FormerName("nullValueHandling");
        type.template Field<&JsonSerializerSettingsOverride::SkipDefaults>().FormerName("defaultValueHandling");
        type.template Field<&JsonSerializerSettingsOverride::ReplaceLists>().FormerName("objectCreationHandling");
        type.template Field<&JsonSerializerSettingsOverride::TypeNames>().FormerName("typeNameHandling");
    }

    // Changes a copy, so the caller must use the returned settings. If only SkipNone is enabled,
    // with the value false, skipNone becomes false and the other four settings stay as they were
    // passed.
    Engine::JsonSettings OverrideSettings(Engine::JsonSettings settings) const {
        if (FailOnUnknownMembers.IsToggled) settings.failOnUnknownMembers = FailOnUnknownMembers;
        if (SkipNone.IsToggled) settings.skipNone = SkipNone;
        if (SkipDefaults.IsToggled) settings.skipDefaults = SkipDefaults;
        if (ReplaceLists.IsToggled) settings.replaceLists = ReplaceLists;
        if (TypeNames.IsToggled) settings.typeNames = TypeNames;
        return settings;
    }

    Utils::ToggleableField<bool> FailOnUnknownMembers;
    Utils::ToggleableField<bool> SkipNone;
    Utils::ToggleableField<bool> SkipDefaults;
    Utils::ToggleableField<bool> ReplaceLists;
    Utils::ToggleableField<Engine::JsonSettings::TypeNames> TypeNames;
};

}  // namespace Orvo::Saving
