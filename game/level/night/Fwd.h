#pragma once

// Declares the classes of this folder and of the folders below that headers refer to without including them.

#include "game/level/view/Fwd.h"

namespace Entities::Level {
struct UnfinishedLevel;
}  // namespace Entities::Level
