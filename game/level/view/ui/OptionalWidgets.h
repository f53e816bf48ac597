#pragma once

#include "framework/ui/view/OptionalWidgets.h"

namespace Entities::Level {

using Orvo::View::Listen;
using Orvo::View::SafeRatio;
using Orvo::View::SetNumber;
using Orvo::View::SetText;
using Orvo::View::SetToggle;
using Orvo::View::TextRef;
using Orvo::View::ToggleRef;

}  // namespace Entities::Level
