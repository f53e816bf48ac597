#pragma once

#include "engine/objects/Tracked.h"

namespace Engine {

// Returns the object with this ID, or null if it was destroyed. For messages in the log, because callbacks only store the ID of their object.
const Tracked* FindTracked(ObjectId id);

}  // namespace Engine
