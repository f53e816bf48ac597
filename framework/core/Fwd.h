#pragma once

// Declares the classes of this folder and of the folders below that headers refer to without including them.

#include "engine/Fwd.h"

namespace Entities::Utils {
class StarLevelDisplay;
class TextureScroller;
class TextureScrollerPreset;
}  // namespace Entities::Utils

namespace Orvo::Audio {
class SoundEffectDefinition;
class SoundEffectTrigger;
}  // namespace Orvo::Audio

namespace Orvo::Conditions {
class ICondition;
}  // namespace Orvo::Conditions

namespace Orvo::DataStructures {
class Gradient1DPreset;
}  // namespace Orvo::DataStructures

namespace Orvo::Localization {
class ABaseNumberFormatterDefinition;
class ATimeFormatter;
class EngineLocalizedString;
class LocalizeStringEvent;
class LocalizedString;
}  // namespace Orvo::Localization

namespace Orvo::Saving {
class SavedDefinition;
}  // namespace Orvo::Saving

namespace Orvo::StateControls {
class AMultiStateBehaviour;
class AToggleableBehaviour;
class BaseStatePreset;
class StatePresetBehaviour;
}  // namespace Orvo::StateControls

namespace Orvo::Tweening {
class TweenAnimationController;
}  // namespace Orvo::Tweening

namespace Orvo::UserIdentification {
class IOrvoUserIDProvider;
}  // namespace Orvo::UserIdentification

namespace Orvo::Utils {
class AExternalLink;
class GlobalLayerMask;
class IRandom;
}  // namespace Orvo::Utils

namespace Orvo::VisualPresets {
class ColorStylePreset;
class PrefabVisualID;
class VisualPresetBundle;
class VisualPresetDisplay;
}  // namespace Orvo::VisualPresets
