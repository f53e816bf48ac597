#pragma once

namespace Engine {

class Mesh;

// For a device that is spared: the same shape with fewer faces. What isn't made of a Solid stays as it is.
const Mesh& SimplerShape(const Mesh& mesh);

}  // namespace Engine
