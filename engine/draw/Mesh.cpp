#include "engine/draw/Mesh.h"

#include "engine/types/Type.h"

namespace Engine {

void Mesh::Describe(TypeBuilder<Mesh>& type) {
    type.Field("vertices", &Mesh::Vertices);
    type.Field("uvChannels", &Mesh::UvChannels);
    type.Field("submeshes", &Mesh::Submeshes);
}
static const Described<Mesh> mesh;

void MeshRenderer::Describe(TypeBuilder<MeshRenderer>& type) {
    type.Base<Renderer>();
    type.Field("mesh", &MeshRenderer::_mesh);
}
static const Described<MeshRenderer> renderer;

}  // namespace Engine
