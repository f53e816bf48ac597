#pragma once

#include "engine/DataSheet.h"

namespace Engine {

// A typeface, from a file of the system's or the game's own.
class Font : public DataSheet {
public:
};

}  // namespace Engine
