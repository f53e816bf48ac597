#pragma once

namespace Engine {

// False if nobody looks at the game, for example in simulations. Then nothing is drawn in advance.
inline bool HasViewers = true;

}  // namespace Engine
