#pragma once

namespace Engine {

// Whether anybody may ever look. Who only plays to count goes without: then nothing is drawn in advance.
inline bool HasSpectators = true;

}  // namespace Engine
