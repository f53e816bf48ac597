/*
 * Registers the fields and saved names of three season modules with the engine's type system: the
 * title texts, the visual presets and the badge holder that the getters in the header hand out.
 */
#include "liveops/seasons/modules/SeasonLookModules.h"

#include "engine/types/Type.h"

namespace Orvo::Seasonality {

void TitleSeasonModule::Describe(Engine::TypeBuilder<TitleSeasonModule>& type) {
    type.SaveName("TitleSeasonModule").Base<ASeasonModule>();
    type.Both<&TitleSeasonModule::_title>();
    type.Field<&TitleSeasonModule::_description>();
    // Has separate Field and Saved lines, because the saved key is the short "desc".
    type.Saved("desc", &TitleSeasonModule::_description);
}
void VisualPresetSeasonModule::Describe(Engine::TypeBuilder<VisualPresetSeasonModule>& type) {
    type.SaveName("VisualPresetSeasonModule").Base<UniqueSeasonModule>();
    type.Both<&VisualPresetSeasonModule::_presets>();
}
void NotificationHolderSeasonModule::Describe(Engine::TypeBuilder<NotificationHolderSeasonModule>& type) {
    type.SaveName("NotificationHolderSeasonModule").Base<UniqueSeasonModule>();
    type.Field("holder", &NotificationHolderSeasonModule::_notificationHolder).Needed();
}

}  // namespace Orvo::Seasonality
