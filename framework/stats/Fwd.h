#pragma once

// Declares the classes of this folder and of the folders below that headers refer to without including them.

#include "framework/scheduling/Fwd.h"

namespace Entities::Features {
class FeatureDefinition;
}  // namespace Entities::Features

namespace Entities::Unlockables {
class LockedDisplayConfig;
class LockedDisplayView;
}  // namespace Entities::Unlockables

namespace Orvo::Attributes {
class AttributeDisplay;
}  // namespace Orvo::Attributes

namespace Orvo::Modifiers {
class AFloatValueModifier;
class AModifierApplyConstraint;
class ILevelableModifierTemplate;
class IModifier;
class IModifierReceiver;
class IModifierTemplate;
class ISimpleModifierTemplate;
class ModifierManager;
}  // namespace Orvo::Modifiers

namespace Orvo::Unlockables {
class IRequirement;
}  // namespace Orvo::Unlockables

namespace Orvo::Utils {
class ScalingValueDefinition;
}  // namespace Orvo::Utils
