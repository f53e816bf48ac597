#pragma once

#include "framework/stats/attributes/AttributeSet.h"

namespace Entities::Level {

class ATowerDefinition;

// Returns the value with all current modifiers that change this attribute of this tower. If tower is null, only modifiers for the player are added. If
// attribute is null, returns the value unchanged.
Orvo::Attributes::AttributeValue WithCurrentModifiers(const Orvo::Attributes::AttributeDefinition* attribute, const ATowerDefinition* tower,
                                                      Orvo::Attributes::AttributeValue value);

}  // namespace Entities::Level
