#pragma once

// Declares the classes of this folder and of the folders below that headers refer to without including them.

#include "framework/core/Fwd.h"

namespace Orvo::DataStructures {
class DevicePrefsBoolVariable;
}  // namespace Orvo::DataStructures

namespace Orvo::Saving {
class PersistentBoolVariable;
class PersistentIntVariable;
class PersistentStringListVariable;
}  // namespace Orvo::Saving
