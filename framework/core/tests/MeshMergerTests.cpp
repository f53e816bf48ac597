/*
 * Checks that meshes are combined into a few larger ones, that single bodies can be taken out
 * again, and that modified copies of a mesh are shared, restored and destroyed. The fixture builds
 * triangle strips of a chosen vertex count, so a merged mesh can be recognised by its size.
 * Additions and removals are queued and take effect in a frame or a direct call of Apply, so the
 * tests queue, let that happen and then look at the merged meshes. The wrapper tests need no
 * merger: they follow which mesh a renderer shows as a wrapper or the cache swaps it.
 */
#include "framework/core/meshes/MeshMerger.h"

#include <gtest/gtest.h>

#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Scene.h"
#include "engine/objects/StageObject.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"

namespace Orvo::Render {
namespace {

using Engine::Mesh;
using Engine::MeshRenderer;
using Engine::StageObject;
using Engine::Vector2;
using Engine::Vector3;

class Meshes : public testing::Test {
protected:
    // Creates a row of triangles, each with two vertices of the previous one.
    static Mesh& Strip(int vertices) {
        Mesh& mesh = Engine::DataSheet::Create<Mesh>("strip");
        mesh.Submeshes.emplace_back();
        for (int i = 0; i < vertices; ++i) {
            // Integer division pairs the vertices: the first four are (0, 0, 0), (0, 0, 1), (1, 0,
            // 0) and (1, 0, 1).
            mesh.Vertices.emplace_back(i / 2, 0, i % 2);
            // The first two vertices complete no triangle, so n vertices give n - 2 of them: 4
            // vertices give {0, 1, 2} and {1, 2, 3}.
            if (i > 1) mesh.Submeshes[0].insert(mesh.Submeshes[0].end(), {i - 2, i - 1, i});
        }
        return mesh;
    }
    MeshRenderer& Body(int vertices, const Vector3& position) {
        StageObject& object = StageObject::Create("body", &field);
        object.GetTransform().SetPosition(position);
        auto& body = object.AddComponent<MeshRenderer>();
        body.SetMesh(&Strip(vertices));
        return body;
    }
    // Runs a frame before it looks, because queued changes are not in the merged meshes until
    // then. The result has one vertex count per merged mesh.
    std::vector<std::size_t> Sizes() {
        application.Frame(0.1);
        std::vector<std::size_t> sizes;
        for (MeshRenderer* merged : merger.GetMergedMeshes()) sizes.push_back(merged->GetMesh()->Vertices.size());
        return sizes;
    }
    using Expected = std::vector<std::size_t>;

    // Members are initialized in this order: the objects need the application, and the merger is
    // added to the field.
    Engine::Application application;
    StageObject& field = StageObject::Create("field");
    MeshMerger& merger = field.AddComponent<MeshMerger>();
};

TEST_F(Meshes, CanBeMergedAndRemovedAgain) {
    field.GetTransform().SetPosition({1, 0, 0});
    std::vector<MergedMeshID> ids;
    for (int vertices : {3, 4, 5}) ids.push_back(merger.EnqueueFilter(Body(vertices, {10.f * vertices, 0, 0})));
    EXPECT_EQ(Sizes(), (Expected{12}));
    EXPECT_TRUE(merger.EnqueueMeshRemoval(ids[1]));
    // The ID is already used up by the first call, although the queued removal has not been
    // applied yet.
    EXPECT_FALSE(merger.EnqueueMeshRemoval(ids[1]));
    // Queued and removed before a frame applies either, so its 9 vertices don't show up: 12 - 4 =
    // 8 remain.
    MergedMeshID neverSeen = merger.EnqueueFilter(Body(9, {0, 0, 0}));
    EXPECT_TRUE(merger.EnqueueMeshRemoval(neverSeen));
    EXPECT_EQ(Sizes(), (Expected{8}));
    const Mesh& mesh = *merger.GetMergedMeshes()[0]->GetMesh();
    // Vertex 3 is now the first one of the body with five vertices, which stands at x = 50: 50 - 1
    // = 49.
    EXPECT_EQ(mesh.Vertices[3], Vector3(49, 0, 0)) << "Positions are relative to the merger, which is at x = 1";
    // The second body's indices are shifted by the 3 vertices before it, so its {0, 1, 2} becomes
    // {3, 4, 5}.
    EXPECT_EQ(mesh.Submeshes, (std::vector<std::vector<int>>{{0, 1, 2, 3, 4, 5, 4, 5, 6, 5, 6, 7}}));
    // The strips have no normals of their own, yet the merged mesh has one for each of its 8
    // vertices.
    EXPECT_EQ(mesh.Normals.size(), 8u);
}

TEST_F(Meshes, StoreTheOriginalBodyOfEachVertexAsABone) {
    auto& merged = StageObject::Create("merged").AddComponent<MergedMesh>();
    for (int vertices : {3, 4}) merged.EnqueueFilter(Body(vertices, {0, 0, 0}));
    merged.Apply();
    const Mesh& mesh = *merged.GetMergedMeshes()[0]->GetMesh();
    EXPECT_EQ(mesh.BindPoses.size(), 2u);
    std::string bones;
    for (const auto& corner : mesh.BoneWeights) bones += std::to_string(corner.bones[0]);
    // Three vertices point to bone 0, the first body, and four to bone 1, the second.
    EXPECT_EQ(bones, "0001111");
    merged.Clear();
    EXPECT_TRUE(merged.GetMergedMeshes().empty());
    // This looks at the fixture's merger, which got no bodies here, and also runs a frame before
    // the children are checked.
    EXPECT_TRUE(Sizes().empty());
    EXPECT_TRUE(merged.GetObject().Children().empty());
}

TEST_F(Meshes, AreSplitByVertexLimitAndMaterial) {
    for (int vertices : {40000, 40000, 20000}) merger.EnqueueFilter(Body(vertices, {0, 0, 0}));
    // The two large bodies would make 80000 vertices together, which is too many for one mesh. The
    // third goes back to the first mesh with room: 40000 + 20000.
    EXPECT_EQ(Sizes(), (Expected{60000, 40000}));
    // Refused when it is queued, so the sizes expected below are not affected.
    EXPECT_THROW(merger.EnqueueFilter(Body(65535, {0, 0, 0})), std::length_error);
    Engine::Material& glass = Engine::DataSheet::Create<Engine::Material>("glass");
    MeshRenderer& pane = Body(4, {0, 0, 0});
    pane.SetMaterial(&glass);
    // This color belongs to the renderer and not to the material, so merging has to carry it over
    // into the vertex colors, as checked below.
    pane.OwnValues.SetColor("_Color", {1, 0, 0, 1});
    merger.EnqueueFilter(pane);
    merger.Apply(OnMergeAction::DisableRenderer);
    // Four more vertices would fit into either mesh, but a different material needs a mesh of its
    // own.
    EXPECT_EQ(Sizes(), (Expected{60000, 40000, 4}));
    EXPECT_EQ(merger.GetMergedMeshes()[2]->GetMaterial(), &glass);
    EXPECT_EQ(merger.GetMergedMeshForMaterial(&glass), std::vector{merger.GetMergedMeshes()[2]});
    // Initializing a material that already has a merged mesh must not add a second one.
    merger.InitializeMaterialMergedMesh(&glass);
    EXPECT_EQ(merger.GetMergedMeshForMaterial(&glass).size(), 1u);
    EXPECT_EQ(merger.GetMergedMeshes()[2]->GetMesh()->Colors[0], (Engine::Color{1, 0, 0, 1}));
    EXPECT_FALSE(pane.IsEnabled());
    auto& other = StageObject::Create("other").AddComponent<MeshMerger>();
    EXPECT_FALSE(merger.EnqueueMeshRemoval(other.EnqueueFilter(Body(4, {0, 0, 0})))) << "IDs are unique among all mergers";
}

// Removes its mesh from the merger when it is disabled.
struct Guest : Engine::Component {
    static void Describe(Engine::TypeBuilder<Guest>&) {}
    void OnDisable() override { merger->EnqueueMeshRemoval(id); }
    MeshMerger* merger = nullptr;
    MergedMeshID id;
};
const Engine::Described<Guest> guest;

TEST_F(Meshes, CanBeRemovedWhenTheirObjectsAreDeactivated) {
    for (int vertices : {3, 4}) {
        MeshRenderer& body = Body(vertices, {0, 0, 0});
        auto& guest = body.GetObject().AddComponent<Guest>();
        guest.merger = &merger;
        guest.id = merger.EnqueueFilter(body);
    }
    merger.EnqueueFilter(Body(5, {0, 0, 0}));
    // Deactivating the objects calls OnDisable of both guests, so their removals reach the merger
    // during its own Apply. The next frame then leaves just the body without a guest.
    merger.Apply(OnMergeAction::DeactivateParentGO);
    EXPECT_EQ(Sizes(), (Expected{5}));
}

TEST_F(Meshes, ModificationWritesPositionAndOffsetIntoUvChannels) {
    MeshUV123Modification modification;
    modification.UVScale = {2, 2};
    modification.UVOffset = {3, 4};
    modification.YOffset = 7;
    MeshRenderer& body = Body(3, {5, 2, -3});
    body.GetMesh()->UvChannels = {{{0.25f, 0.5f}, {0, 0}, {1, 1}}};
    merger.EnqueueFilter(Body(3, {0, 0, 0}));
    merger.EnqueueFilter(body, &modification);
    // Called for its frame; the sizes don't matter here.
    Sizes();
    const auto& channels = merger.GetMergedMeshes()[0]->GetMesh()->UvChannels;
    EXPECT_EQ(channels[0][3], Vector2(0.5f, 1));
    // The first body has no UVs and no modification. Its three entries are still filled, so that
    // those of the second body start at index 3 like its vertices.
    EXPECT_EQ(channels[1][0], Vector2(0, 0));
    // The second channel holds x and z of the body's position (5, 2, -3).
    EXPECT_EQ(channels[1][3], Vector2(5, -3));
    // The third channel combines the 3 of UVOffset with YOffset.
    EXPECT_EQ(channels[2][5], Vector2(3, 7));
}

TEST_F(Meshes, ResetRestoresOnlyTheFirstUvChannel) {
    Mesh& original = *Body(3, {0, 0, 0}).GetMesh();
    original.UvChannels = {{{0.25f, 0.5f}, {0, 0}, {1, 1}}};
    auto& copy = Engine::DataSheet::Create<Mesh>("copy");
    // The modification writes into the mesh it is given, so it gets a copy and the original keeps
    // the values to reset to.
    copy.CopyFrom(original);
    MeshUVScaleModification modification;
    modification.UVScale = {2, 2};
    modification.UVOffset = {3, 4};
    modification.Apply(copy, {0, 0, 0}, false);
    EXPECT_EQ(copy.UvChannels[0][0], Vector2(0.5f, 1));
    AMeshModification::Reset(original, copy);
    EXPECT_EQ(copy.UvChannels[0], original.UvChannels[0]);
    EXPECT_EQ(copy.UvChannels[2][0], Vector2(3, 4)) << "Only the first channel is that of the texture";
}

TEST(MeshModificationWrappers, ShareModifiedMeshesIfTheyDontDependOnPosition) {
    Engine::ContentFolder content;
    std::string bodies;
    for (const char* kind : {"MeshUVModification", "MeshUVModification", "MeshUV2Modification", "MeshUV2Modification"}) {
        // The length of the text so far serves as x. It is 0 for the first body and grows with
        // each one, so no two bodies share a position.
        bodies += fmt::format(R"({}{{"name": "Body", "position": [{}, 0, 0], "components": [{{"$type": "MeshRenderer", "shape": [{{"form": "Box"}}]}},
            {{"$type": "MeshModificationWrapper", "modification": {{"$type": "{}"}}}}]}})",
                              bodies.empty() ? "" : ", ", bodies.size(), kind);
    }
    content.Write("scenes/Field.json", R"({"objects": [)" + bodies + "]}");
    Engine::Application application;
    Engine::Task<Engine::Ref<Engine::Scene>> field = Engine::Scene::Load("Field", true);
    while (!field.IsDone()) application.Frame(0.1);
    std::vector<Mesh*> shown;
    for (const auto& body : field.Result()->Roots()) {
        shown.push_back(body->GetComponent<MeshRenderer>()->GetMesh());
        EXPECT_NE(shown.back(), body->GetComponent<MeshModificationWrapper>()->OriginalMesh());
    }
    EXPECT_EQ(shown[0], shown[1]);
    EXPECT_NE(shown[2], shown[3]) << "These modifications depend on the position";

    auto& wrapper = *field.Result()->Roots()[0]->GetComponent<MeshModificationWrapper>();
    auto& newMesh = Engine::DataSheet::Create<Mesh>("own");
    // A Ref doesn't keep its mesh alive and turns false once the mesh is destroyed, which is how
    // the tests notice it.
    Engine::Ref<Mesh> once = &Engine::DataSheet::Create<Mesh>("once");
    wrapper.SetNewOriginalMesh(newMesh);
    wrapper.SetModifiedMesh(*once);
    // Brings back the mesh set as the new original and destroys the modified one, which no other
    // renderer shows.
    wrapper.RestoreOriginalMesh(true);
    application.Frame(0.1);
    EXPECT_EQ(wrapper.GetComponent<MeshRenderer>()->GetMesh(), &newMesh);
    EXPECT_FALSE(once);
    // The second body shows this mesh too, so the same call must not destroy it this time.
    wrapper.SetModifiedMesh(*shown[1]);
    wrapper.RestoreOriginalMesh(true);
    application.Frame(0.1);
    EXPECT_EQ(field.Result()->Roots()[1]->GetComponent<MeshRenderer>()->GetMesh(), shown[1]) << "The other one still has it";
}

TEST(MeshModificationWrappers, DestroyCopiesThatDependOnTheirPosition) {
    Engine::ContentFolder content;
    content.Write("body.json", R"({"components": [{"$type": "MeshRenderer", "shape": [{"form": "Box"}]},
        {"$type": "MeshModificationWrapper", "modification": {"$type": "MeshUV2Modification"}}]})");
    Engine::Application application;
    auto& body = Engine::Instantiate(Engine::Assets::GetTemplate("body"));
    Engine::Ref<Mesh> copy = body.GetComponent<MeshRenderer>()->GetMesh();
    EXPECT_EQ(copy->UvChannels.size(), 2u);
    Engine::Destroy(&body);
    // The copy goes as a consequence of the body's destruction, so a second frame is allowed for
    // it.
    application.Frame(0.1);
    application.Frame(0.1);
    EXPECT_FALSE(copy);
}

TEST(MeshModificationWrappers, ShowStoredCopiesUntilTheCacheIsCleared) {
    Engine::Application application;
    auto& object = Engine::StageObject::Create("body");
    auto& original = Engine::DataSheet::Create<Mesh>("original");
    object.AddComponent<MeshRenderer>().SetMesh(&original);
    auto& wrapper = object.AddComponent<MeshModificationWrapper>();
    Engine::Ref<Mesh> plain = &Engine::DataSheet::Create<Mesh>("plain"), red = &Engine::DataSheet::Create<Mesh>("red");
    EXPECT_FALSE(CachedMeshModifications::TrySetCachedModifiedMesh(wrapper));
    CachedMeshModifications::CacheModifiedMesh(original, *plain);
    // Entries are found by original mesh and key, so this one stands beside the entry without a
    // key.
    CachedMeshModifications::CacheModifiedMesh(original, *red, "red");
    EXPECT_TRUE(CachedMeshModifications::TrySetCachedModifiedMesh(wrapper, "red"));
    EXPECT_EQ(object.GetComponent<MeshRenderer>()->GetMesh(), red.Get());
    // Without a key, this clears just the entry that has none and destroys its mesh.
    CachedMeshModifications::ClearCache(true);
    application.Frame(0.1);
    EXPECT_FALSE(plain);
    EXPECT_FALSE(CachedMeshModifications::TrySetCachedModifiedMesh(wrapper));
    EXPECT_TRUE(CachedMeshModifications::TrySetCachedModifiedMesh(wrapper, "red")) << "It has another key";
}

}  // namespace
}  // namespace Orvo::Render
