#pragma once

#include "engine/DataSheet.h"

namespace Engine {

// How a surface is drawn: the name of a shader and the values that it works with.
class Material : public DataSheet {
public:
};

}  // namespace Engine
