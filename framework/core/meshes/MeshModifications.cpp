/*
 * Gives objects mesh copies with changed texture coordinates. On creation, a wrapper remembers its
 * renderer's mesh, then either changes a mesh of its own, if the result depends on the position,
 * or shows a stored copy, building one only if none is found. The stored copies are in one map
 * that all wrappers share and that the reboot handler empties.
 */
#include "framework/core/meshes/MeshModifications.h"

#include "engine/content/AssetReview.h"
#include "engine/json/JsonSerializer.h"
#include "engine/types/Type.h"
#include "framework/core/game/Reboot.h"

namespace Orvo::Render {

using Engine::Mesh;
using Engine::Vector2;
using Engine::Vector3;

// Works from the coordinates already in channel 0, so a second call on the same mesh scales them
// again unless Reset brings back the originals first.
void AMeshModification::Apply(Mesh& mesh, const Vector3& position, bool isMerged) const {
    std::size_t count = mesh.Vertices.size();
    auto& channels = mesh.UvChannels;
    if (channels.empty()) channels.emplace_back();
    channels[0].resize(count, Vector2(0));
    for (Vector2& uv : channels[0]) uv = Uv(uv, isMerged);
    std::optional<Vector2> constant = Constant();
    // Channels are only added, never dropped: a constant needs three, a position alone two. With a
    // constant but no position, channel 1 keeps what it had, or stays empty if it is new.
    if (UsesPosition() || constant) channels.resize(std::max<std::size_t>(channels.size(), constant ? 3 : 2));
    if (UsesPosition()) channels[1].assign(count, Vector2(position.x, position.z));
    if (constant) channels[2].assign(count, *constant);
    mesh.Changed();
}

void AMeshModification::Reset(const Mesh& original, Mesh& copy) {
    if (copy.UvChannels.empty()) copy.UvChannels.emplace_back();
    copy.UvChannels[0] = original.UvChannels.empty() ? std::vector<Vector2>() : original.UvChannels[0];
    copy.Changed();
}

namespace {

// Returns the cache of modified meshes. The key consists of the ID of the original mesh and the key of the copy.
std::map<std::pair<Engine::ObjectId, std::string>, Engine::Ref<Mesh>>& ModifiedMeshes() {
    // A local static is created on first use, so static objects can reach the map whatever their
    // order of initialization.
    static std::map<std::pair<Engine::ObjectId, std::string>, Engine::Ref<Mesh>> meshes;
    return meshes;
}
const Core::ExecuteOnReboot forgetMeshes(0, [] {
    for (const auto& [key, mesh] : ModifiedMeshes()) Engine::Destroy(mesh.Get());
    ModifiedMeshes().clear();
});

}  // namespace

void CachedMeshModifications::CacheModifiedMesh(const Mesh& original, Mesh& modified, const std::string& key) {
    ModifiedMeshes()[{original.Id(), key}] = &modified;
}

bool CachedMeshModifications::TrySetCachedModifiedMesh(MeshModificationWrapper& wrapper, const std::string& key) {
    auto found = wrapper.OriginalMesh() ? ModifiedMeshes().find({wrapper.OriginalMesh()->Id(), key}) : ModifiedMeshes().end();
    // An entry whose reference is empty counts as missing, so OnCreate then builds a new copy and
    // overwrites the entry.
    if (found == ModifiedMeshes().end() || !found->second) return false;
    wrapper.SetModifiedMesh(*found->second);
    return true;
}

void CachedMeshModifications::ClearCache(bool destroyMeshes, const std::string& key) {
    std::erase_if(ModifiedMeshes(), [&](const auto& entry) {
        // Only the key is compared, so the copies of all original meshes with this key go.
        bool isRemoved = entry.first.second == key;
        if (isRemoved && destroyMeshes) Engine::Destroy(entry.second.Get());
        return isRemoved;
    });
}

void MeshModificationWrapper::OnCreate() {
    auto* renderer = GetComponent<Engine::MeshRenderer>();
    _original = renderer ? renderer->GetMesh() : nullptr;
    if (!_original || !_modification) return;
    // This copy is destroyed with the object. A stored one would remain for each position at which there ever was an object.
    if (_modification->UsesPosition()) return _modification->Apply(*renderer->OwnMesh(), GetTransform().Position(), false);
    // Equal settings give equal text, so their objects find the same copy.
    std::string key = Engine::JsonSerializer({.form = Engine::DataForm::Fields}).Write(_modification);
    if (CachedMeshModifications::TrySetCachedModifiedMesh(*this, key)) return;
    Mesh& modified = Engine::DataSheet::Create<Mesh>(_original->Name());
    modified.CopyFrom(*_original);
    // The position has no effect here, since modifications that use it have returned above.
    _modification->Apply(modified, {0, 0, 0}, false);
    CachedMeshModifications::CacheModifiedMesh(*_original, modified, key);
    SetModifiedMesh(modified);
}

void MeshModificationWrapper::SetModifiedMesh(Mesh& mesh) { GetComponent<Engine::MeshRenderer>()->SetMesh(&mesh); }

void MeshModificationWrapper::RestoreOriginalMesh(bool destroyModifiedMesh) {
    if (!_original) return;
    // Must be read before the next line, which puts the original in its place.
    Mesh* currentMesh = GetComponent<Engine::MeshRenderer>()->GetMesh();
    SetModifiedMesh(*_original);
    // OnCreate doesn't store copies made for a position, so those can be destroyed.
    bool isShared = std::ranges::any_of(ModifiedMeshes(), [&](const auto& entry) { return entry.second.Get() == currentMesh; });
    if (destroyModifiedMesh && currentMesh != _original.Get() && !isShared) Engine::Destroy(currentMesh);
}

void MeshModificationWrapper::SetNewOriginalMesh(Mesh& mesh) {
    _original = &mesh;
    RestoreOriginalMesh();
}

void MeshUV1AndUV2Modification::Describe(Engine::TypeBuilder<MeshUV1AndUV2Modification>& type) {
    // This Describe hides the inherited template, so the scale and offset are only included
    // through this explicit call.
    AMeshModification::Describe(type);
    type.Field<&MeshUV1AndUV2Modification::ApplyOffset>();
}
void MeshUV123Modification::Describe(Engine::TypeBuilder<MeshUV123Modification>& type) {
    AMeshModification::Describe(type);
    type.Field<&MeshUV123Modification::YOffset>();
}
void MeshModificationWrapper::Describe(Engine::TypeBuilder<MeshModificationWrapper>& type) {
    type.Field<&MeshModificationWrapper::_modification>().Needed();
}
static const Engine::Described<MeshUVModification, MeshUVScaleModification, MeshUV2Modification> described;
// SetModifiedMesh and RestoreOriginalMesh use the renderer without checking for null, so they rely
// on the object having one.
static const Engine::NeedsComponent<MeshModificationWrapper, Engine::MeshRenderer> modificationNeedsMesh;

}  // namespace Orvo::Render
