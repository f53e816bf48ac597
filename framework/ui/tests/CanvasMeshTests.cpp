/*
 * Checks how meshes are turned into flat pictures inside a UI element. Two tests paint a
 * CanvasMeshRenderer and read single pixels, with squares and materials written as content before.
 * The other two fill a FlatMesh directly and look at its vertex colours and indices. There, Sort
 * has to follow the last Add, because the final order depends on everything that was added.
 */
#include "engine/draw/Mesh.h"
#include "engine/tests/Painted.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/widgets/meshes/CanvasMeshRenderer.h"

namespace Orvo::CustomUI {
namespace {

struct CanvasMeshTest : TemplateTest {
    // Writes a square from (-1, -1) to (1, 1) of two triangles that face the viewer.
    void WriteSquare(std::string_view name, int z, std::string_view color) {
        content.Write(fmt::format("data/{}.json", name),
                      fmt::format(R"({{"$type": "Mesh", "vertices": [[-1, -1, {0}], [-1, 1, {0}], [1, 1, {0}], [1, -1, {0}]],
            "submeshes": [[0, 1, 2, 0, 2, 3]]}})",
                                  z));
        content.Write(fmt::format("data/{}Material.json", name), fmt::format(R"({{"$type": "Material", "values": {{"_Color": "{}"}}}})", color));
    }
    // Returns the colour at a position relative to the element's center. Black if nothing is drawn there.
    static std::string ColorAt(const CanvasMeshRenderer& renderer, int x, int y) {
        // The picture is 200 x 100 and its rows count downwards, so (30, 0) is read from row 50
        // and column 130. x must be from -100 to 99 and y from -49 to 50. The alpha is set to 1 so
        // that the comparison depends on the colour alone.
        return Engine::ToColor(Painted(renderer, 200, 100).Row(50 - y)[100 + x]).WithAlpha(1).ToHex();
    }
};

TEST_F(CanvasMeshTest, OneUnitIsHalfOfTheShorterSide) {
    WriteSquare("square", 0, "#ff0000");
    auto& renderer = Get<CanvasMeshRenderer>(Make(R"({"name": "Model", "components": [{"$type": "RectTransform", "size": [200, 100]},
        {"$type": "CanvasMeshRenderer", "meshProviders": ["#Model"]}, {"$type": "CanvasMeshProvider", "mesh": "data/square", "material": "data/squareMaterial"}]})"));
    // Half of the shorter side is 50 pixels, so the square ends at 50, between 48 and 52. With a
    // scale of 0.5 it ends at 25, just before 26.
    EXPECT_EQ(ColorAt(renderer, 48, 0), "#ff0000");
    EXPECT_EQ(ColorAt(renderer, 52, 0), "#000000");
    renderer.SetExplicitScale(0.5f);
    EXPECT_EQ(ColorAt(renderer, 26, 0), "#000000");
    renderer.SetEulerRotation({0, 180, 0});
    EXPECT_EQ(ColorAt(renderer, 0, 0), "#000000") << "Its back isn't drawn";
}

TEST_F(CanvasMeshTest, DrawsTheActiveMeshesOfASceneObject) {
    WriteSquare("square", 0, "#ff0000");
    // The model is placed away from the origin on purpose. Its square must still appear in the
    // center, as positions are taken relative to the root.
    auto& model = Make(R"({"name": "Model", "position": [30, 20, 10], "children": [
        {"name": "Body", "components": [{"$type": "MeshRenderer", "mesh": "data/square", "material": "data/squareMaterial"}]},
        {"name": "Hidden", "active": false, "components": [{"$type": "MeshRenderer", "mesh": "data/square"}]}]})");
    auto& renderer =
        Get<CanvasMeshRenderer>(Make(R"({"name": "View", "components": [{"$type": "RectTransform", "size": [200, 100]}, "CanvasMeshRenderer"]})"));
    EXPECT_EQ(ColorAt(renderer, 0, 0), "#000000");
    renderer.SetRootTransform(&model.GetTransform());
    // The inactive child also has a mesh, but it isn't counted.
    EXPECT_EQ(renderer.MeshProviders().size(), 1u);
    EXPECT_EQ(ColorAt(renderer, 0, 0), "#ff0000");
    // The square now covers 0.5 to 2.5 units, which begins at 25 pixels. The center is empty and
    // 30 is red, without telling the renderer about the move.
    model.FindChild("Body")->GetTransform().SetLocalPosition({1.5f, 0, 0});
    EXPECT_EQ(ColorAt(renderer, 0, 0), "#000000");
    EXPECT_EQ(ColorAt(renderer, 30, 0), "#ff0000");
    // The renderer isn't told to let go of its root, and has to draw nothing once that is gone.
    Engine::DestroyNow(&model);
    EXPECT_EQ(ColorAt(renderer, 30, 0), "#000000");
}

TEST_F(CanvasMeshTest, MeshesAreColouredAndLit) {
    auto& mesh = Engine::DataSheet::Create<Engine::Mesh>();
    mesh.Vertices = {{0, 0, 0}, {0, 1, 0}, {1, 0, 0}};
    mesh.Colors = {{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 1, 0, 1}};
    mesh.Normals = {{0, 1, 0}, {0, 1, 0}, {0, -1, 0}};
    mesh.Glow = {1};
    FlatMesh flat;
    flat.Add(mesh, Engine::Matrix4(1), 0, Engine::Color(0.5f, 0.5f, 0.5f, 1));
    // The red of the vertex is multiplied by the grey of 0.5, and no light changes it further.
    EXPECT_EQ(flat.Vertices[0].color, Engine::Color(0.5f, 0, 0, 1)) << "What shines has its own colour";
    // The new vertex has no colour and no normal, so those lists are shorter than the list of
    // vertices.
    mesh.Vertices.push_back({1, 1, 0});
    mesh.Submeshes = {{0, 1, 2, 1, 3, 2}};
    flat.Clear();
    flat.Add(mesh, Engine::Matrix4(1), 0, {});
    flat.Sort(0.1f);
    // The two triangles form a square with four outer edges. Each of these adds two triangles, and
    // the shared edge from 1 to 2 adds none, which makes 10 triangles or 30 indices.
    EXPECT_EQ(flat.Indices.size(), 3 * (2 + 2 * 4u)) << "All edges are smooth but the one between the two triangles";
    EXPECT_GT(flat.Vertices[1].color.g, flat.Vertices[2].color.g * 1.5f) << "Light comes from above";
}

TEST_F(CanvasMeshTest, DrawsNearTrianglesOverFarTriangles) {
    auto& mesh = Engine::DataSheet::Create<Engine::Mesh>();
    mesh.Vertices = {{0, 0, 1}, {0, 1, 1}, {1, 0, 1}, {0, 0, 5}, {0, 1, 5}, {1, 0, 5}, {0, 0, 9}, {0, 1, 9}, {1, 0, 9}};
    // The first part has triangles at depths 1 and 5, followed by one that faces away and one with
    // an index that doesn't exist. The last two must be left out.
    mesh.Submeshes = {{0, 1, 2, 3, 4, 5, 3, 5, 4, 3, 4, 99}, {6, 7, 8}};
    FlatMesh flat;
    flat.Add(mesh, Engine::Matrix4(1), 0, {});
    auto& further = Engine::DataSheet::Create<Engine::Mesh>();
    further.Vertices = {{0, 0, 3}, {0, 1, 3}, {1, 0, 3}};
    further.Submeshes = {{0, 1, 2}};
    flat.Add(further, Engine::Matrix4(1), 0, {});
    flat.Add(further, Engine::Matrix4(std::numeric_limits<float>::quiet_NaN()), 0, {});
    flat.Sort();
    // The second mesh starts at vertex 9 and has depth 3, so the first part is ordered 5, 3, 1.
    // The triangle at depth 9 comes last although it is the furthest, because it belongs to the
    // second part. The mesh with the invalid matrix leaves no indices.
    EXPECT_EQ(flat.Indices, (std::vector{3, 4, 5, 9, 10, 11, 0, 1, 2, 6, 7, 8})) << "Far before near, and parts in their order";
}

}  // namespace
}  // namespace Orvo::CustomUI
