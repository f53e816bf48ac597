#pragma once

namespace Engine {

class Mesh;

// Returns the same shape with fewer faces, for low quality. Meshes that weren't created from a Solid are returned unchanged.
const Mesh& SimplerShape(const Mesh& mesh);

}  // namespace Engine
