#pragma once

// Declares the classes of this folder and of the folders below that headers refer to without including them.

#include "liveops/Fwd.h"

namespace Orvo::Debugging::Cheats {
class CheatsCategoryHierarchyView;
class TextPreviewPopupController;
}  // namespace Orvo::Debugging::Cheats
