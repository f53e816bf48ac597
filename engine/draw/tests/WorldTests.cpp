/*
 * Builds small scenes in code and checks what the cameras make of them, mostly by the color of
 * single pixels and partly by the collected batches, mesh data or coordinates. The fixture owns an
 * application and a camera above the ground; a test adds objects, changes their values and samples
 * points, and each sample first advances the application by one frame. Colors are therefore
 * compared with a sample taken earlier in the same test or with the blue background. The last test
 * needs no picture and sets up its own application.
 */
#include <gmock/gmock.h>

#include <cstdlib>

#include "engine/Application.h"
#include "engine/Screen.h"
#include "engine/draw/CameraRig.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/RenderTexture.h"
#include "engine/draw/world/Bodies.h"
#include "engine/draw/world/Lines.h"
#include "engine/draw/world/ParticleSystem.h"
#include "engine/draw/world/Sunlight.h"
#include "engine/draw/world/WorldText.h"
#include "engine/json/JsonSerializer.h"
#include "engine/objects/Instantiate.h"
#include "engine/objects/Scene.h"
#include "engine/tests/Allocations.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScreenDrawing.h"

namespace Engine {
namespace {

// The text is a JSON array of parts, so even a single part needs the square brackets.
Solid Read(std::string_view parts) { return JsonSerializer().Read<Solid>(parts); }

// Looks down on the ground from above, so that x and z correspond to the axes of the picture.
class World3D : public testing::Test {
protected:
    // The members are initialized before this body runs, so the camera already exists here. A turn
    // of 90 degrees around x points its view down and makes world z the upward direction of the
    // picture.
    World3D() {
        Screen::SetSize(100, 100);
        camera.SetOrthographic(true);
        camera.SetBackground({0, 0, 1, 1});
        camera.GetTransform().SetWorldPose({0, 20, 0}, Quaternion(glm::radians(Vector3(90, 0, 0))), Vector3(1));
    }
    // The screen size is static and would otherwise carry over into the next test.
    ~World3D() override { Screen::SetSize(1080, 1920); }

    // The object has no parent, so its local position is also its position in the world.
    MeshRenderer& Add(const Solid& shape, const Vector3& position = {0, 0, 0}) {
        StageObject& object = StageObject::Create("body");
        object.GetTransform().SetLocalPosition(position);
        auto& renderer = object.AddComponent<MeshRenderer>();
        renderer.SetShape(shape);
        return renderer;
    }
    // Runs a frame, so that changes made since the last sample take effect, then projects the
    // point at height 0 and reads its pixel at both quality levels. The point must lie inside the
    // 100 x 100 picture, as the indices aren't checked. Screen y counts from the bottom and rows
    // from the top: y = 30.5 reads row 69. The quality level stays at 1 afterwards.
    Color At(const Vector2& ground) {
        application.Frame(0.02);
        Vector3 point = camera.WorldToScreen({ground.x, 0, ground.y});
        auto look = [&](int quality) {
            Application::QualityLevel = quality;
            return ToColor(TakeScreenshot().Row(99 - static_cast<int>(point.y))[static_cast<int>(point.x)]);
        };
        // With low quality, the picture looks nearly the same.
        Color spared = look(0), fine = look(1);
        EXPECT_LT(glm::distance(Vector3(spared.r, spared.g, spared.b), Vector3(fine.r, fine.g, fine.b)), 0.15f)
            << "at " << ground.x << ", " << ground.y;
        return fine;
    }
    // Runs the collecting step alone, without a frame or a drawing. It starts with an empty result
    // each time, so the counts of successive calls don't add up.
    Bodies::Seen Collect() {
        Bodies::Seen seen;
        RenderTexture& target = RenderTexture::Create(10, 10);
        Bodies::Collect({camera, target.Target(), {{0, 0}, {10, 10}}, camera.View(), camera.Projection(), camera.CullingMask(), true}, {0, -1, 0},
                        seen);
        return seen;
    }

    // Must be declared before the camera: members are constructed in this order, so the
    // application exists when the first object is created and outlives the references to it.
    Application application;
    Camera& camera = StageObject::Create("eye").AddComponent<Camera>();
    const Solid box = Read(R"([{"size": [4, 1, 4], "color": "#a02020"}])");
};

// Adds up the signed volumes of the tetrahedra between the origin and each triangle. Triangles
// facing the other way count negatively, and a gap makes the sum depend on where the shape lies,
// so a wrong winding or a missing face shifts the result. This is why some parts are moved and
// turned.
TEST_F(World3D, ShapesAreClosedAndFaceOutwards) {
    struct Case {
        std::string_view part;
        float volume;  // the approximate volume of the smooth shape without bevels
    };
    // Round parts have a diameter of 1 by default, so the cylinder has 0.25 * pi = 0.785 and the
    // ring with half of it cut out 0.785 * (1 - 0.25) = 0.589. The last part is repeated four
    // times around the axis: 4 * 0.5 * 1 * 0.5 = 1. The tolerance of 4% leaves room for flat sides
    // and bevels.
    for (const Case& testCase :
         {Case{R"({"form": "Box", "size": [1, 2, 3]})", 6}, Case{R"({"form": "Cylinder", "sides": 64})", 0.785f},
          Case{R"({"form": "Cone", "sides": 64})", 0.262f}, Case{R"({"form": "Ball", "sides": 40})", 0.524f},
          Case{R"({"form": "Dome", "sides": 40})", 0.524f}, Case{R"({"form": "Ring", "sides": 40, "hole": 0.5})", 0.589f},
          Case{R"({"form": "Profile", "sides": 64, "profile": [[1, 0], [1, 1]], "at": [5, 1, 2], "turn": [30, 40, 50]})", 3.14f},
          Case{R"({"form": "Prism", "top": 0.5, "at": [2, 0, 0], "mirror": true})", 2 * 0.505f},
          Case{R"({"size": [0.5, 1, 0.5], "at": [0, 0, 3], "around": 4})", 1}}) {
        const Mesh& mesh = *Read(fmt::format("[{}]", testCase.part)).GetMesh();
        float volume = 0;
        for (std::size_t i = 0; i < mesh.Submeshes[0].size(); i += 3) {
            auto corner = [&](std::size_t k) { return mesh.Vertices[static_cast<std::size_t>(mesh.Submeshes[0][i + k])]; };
            volume += glm::dot(corner(0), glm::cross(corner(1), corner(2))) / 6;
        }
        EXPECT_NEAR(volume, testCase.volume, testCase.volume * 0.04f) << testCase.part;
    }
}

TEST_F(World3D, BatchesEqualMeshes) {
    MeshRenderer& first = Add(box);
    first.OwnMaterial().SetFloat("_Damage", 1);
    // The same part with its keys in another order must end up in the same batch, although the two
    // renderers differ in material and color.
    Add(Read(R"([{"color": "#a02020", "size": [4, 1, 4]}])"), {1, 0, 0}).OwnValues.SetColor("_Color", {0, 1, 0, 1});
    EXPECT_EQ(Collect().solid.size(), 1u);
    EXPECT_EQ(Collect().count, 2u);
    // OwnMesh() separates this renderer from the shared shape, so changing a vertex splits the
    // batch and leaves the other body as it was.
    first.OwnMesh()->Vertices[0].y += 1;
    EXPECT_EQ(Collect().solid.size(), 2u);
    Add(box, {50, 0, 0});  // this box is outside the view
    // This box is in view, but the mask below removes its layer, so the count stays at 2.
    Add(box, {2, 0, 0}).GetObject().SetLayer(4);
    camera.SetCullingMask(~(1u << 4));
    EXPECT_EQ(Collect().count, 2u);
    Add(box).OwnValues.SetFloat("_Alpha", 0.5f);
    EXPECT_EQ(Collect().clear.size(), 1u);
    // The count includes translucent bodies: without the first one, the second box and the one
    // with _Alpha 0.5 remain.
    first.SetEnabled(false);
    EXPECT_EQ(Collect().count, 2u);
    camera.SetOnlyScene(&Scene::Create("other"));
    EXPECT_EQ(Collect().count, 0u);
}

TEST_F(World3D, AmbientLightIsUniformIfProbesAreOff) {
    // A black sun leaves only the ambient light, so any difference in brightness comes from the
    // direction of the surface.
    StageObject::Create("sun").AddComponent<Sunlight>().SunColor = Color::Black;
    MeshRenderer& ball = Add(Read(R"([{"form": "Ball", "size": [4, 4, 4], "sides": 30}])"));
    // The ball has a radius of 2. Its surface faces straight up in the middle, while at x = 1.7
    // the upward part of the normal is only sqrt(1 - 0.85 * 0.85) = 0.53.
    EXPECT_GT(At({0, 0}).r, At({1.7f, 0}).r + 0.1f);
    ball.OwnValues.SetFloat("_ProbesOff", 1);
    EXPECT_NEAR(At({0, 0}).r, At({1.7f, 0}).r, 0.02f);
}

TEST_F(World3D, DrawsMeshesWithSunlightShadowsAndShaderValues) {
    MeshRenderer& body = Add(box);
    Color lit = At({1, 1});
    EXPECT_GT(lit.r, 0.6f);
    EXPECT_LT(lit.b, 0.3f);
    // The box reaches only 2 units from the center, so this point shows the background.
    EXPECT_EQ(At({3, 3}).ToHex(), "#0000ff");

    Add(Read(R"([{"size": [2, 0.1, 2], "color": "#00f"}])"), {-1, 4, 0});
    // The upper box covers x from -2 to 0 and z from -1 to 1, so it neither hides this point nor
    // lies straight above it. The shadow gets here only because the light falls at a slant when
    // the scene has no sun of its own.
    EXPECT_LT(At({0.8f, 1.2f}).r, lit.r * 0.7f) << "The box above casts a shadow";
    auto& sun = StageObject::Create("sun").AddComponent<Sunlight>();
    // Now the light falls straight down and the shadow moves under the upper box, which leaves the
    // sampled point lit. Disabling the sun brings the slanted light and its shadow back.
    sun.GetTransform().SetLocalRotation(Quaternion(glm::radians(Vector3(90, 0, 0))));
    EXPECT_GT(At({0.8f, 1.2f}).r, lit.r * 0.9f);
    sun.SetEnabled(false);
    EXPECT_LT(At({0.8f, 1.2f}).r, lit.r * 0.7f);
    sun.SetEnabled(true);

    body.OwnValues.SetFloat("_Damage", 1);
    EXPECT_GT(At({1, 1}).g, 0.7f) << "It flashes";
    body.OwnValues.SetFloat("_Damage", 0);
    // This goes into the material while _Damage stays in the renderer's own values, so both
    // sources have to take effect together.
    body.OwnMaterial().SetFloat("_Alpha", 0);
    EXPECT_EQ(At({1, 1}).ToHex(), "#0000ff");
}

TEST_F(World3D, DrawsLinesParticlesAndWorldText) {
    auto& line = StageObject::Create("line").AddComponent<LineRenderer>();
    line.Points = {{-4, 0, 3}, {4, 0, 3}};
    // With a width of 1 around z = 3, the line covers z from 2.5 to 3.5: the first sample hits it
    // and the one at z = 4 misses.
    line.StartWidth = line.EndWidth = 1;
    line.StartColor = line.EndColor = {1, 0, 0, 1};
    EXPECT_GT(At({0, 3}).r, 0.8f);
    EXPECT_EQ(At({0, 4}).ToHex(), "#0000ff");
    auto& sparks = StageObject::Create("sparks").AddComponent<ParticleSystem>();
    sparks.StartSize = {2, 2};
    sparks.StartSpeed = {0, 0};
    sparks.StartColor = {0, 1, 0, 1};
    // The burst falls within the first frame of 0.02 seconds that At() runs, and without any speed
    // the particle stays at the sampled point.
    sparks.Bursts = {{.time = 0.01f, .count = 1}};
    EXPECT_GT(At({0, 0}).g, 0.8f);
    sparks.GetObject().SetActive(false);
    EXPECT_EQ(At({0, 0}).ToHex(), "#0000ff");
    auto& text = StageObject::Create("text").AddComponent<WorldText>();
    // A full block leaves no gaps where the sample could miss the glyph. The text is turned like
    // the camera, so that it lies flat in the picture.
    text.Text = "█";
    text.Height = 3;
    text.GetTransform().SetLocalRotation(Quaternion(glm::radians(Vector3(90, 0, 0))));
    EXPECT_GT(At({0, 0}).g, 0.8f);
}

TEST_F(World3D, SheetShaderShowsTheChosenFrame) {
    Texture& sheet = Texture::Create(2, 2);
    // Frames count along the rows from the upper left: 0 is red, 1 green, 2 white and 3 black.
    sheet.EditSurface().Pixels() = {0xffff0000, 0xff00ff00, 0xffffffff, 0xff000000};
    auto& mesh = DataSheet::Create<Mesh>();
    mesh.Vertices = {{-2, 0, -2}, {-2, 0, 2}, {2, 0, 2}, {2, 0, -2}};
    mesh.UvChannels = {{{0, 0}, {0, 1}, {1, 1}, {1, 0}}};
    mesh.Submeshes = {{0, 1, 2, 0, 2, 3}};
    auto& renderer = Add({});
    renderer.SetMesh(&mesh);
    renderer.OwnMaterial().SetShader("Sheet");
    ShaderValues values;
    values.SetTexture("_MainTex", &sheet);
    values.SetFloat("_Columns", 2);
    values.SetFloat("_Rows", 2);
    // Red must be more than twice as strong as green, which also rules out white, where both are
    // equal. The assignment replaces all of the renderer's own values at once.
    auto isRed = [&](int frame) {
        values.SetFloat("_FrameIndex", static_cast<float>(frame));
        renderer.OwnValues = values;
        Color color = At({0, 0});
        return color.r > color.g * 2;
    };
    EXPECT_TRUE(isRed(0));
    EXPECT_FALSE(isRed(1));
    EXPECT_FALSE(isRed(2));
    EXPECT_TRUE(isRed(-1)) << "Frame -1 is chosen by the time, which doesn't advance";
}

TEST_F(World3D, TexturesCanBeTiledAndOffset) {
    Texture& picture = Texture::Create(4, 1);
    picture.EditSurface().Pixels() = {0xff0000ff, 0xff0000ff, 0xff00ff00, 0xff00ff00};
    auto& mesh = DataSheet::Create<Mesh>();
    mesh.Vertices = {{-2, 0, -2}, {-2, 0, 2}, {2, 0, 2}, {2, 0, -2}};
    // The u coordinate ends at 0.5, so the sampled middle of the square has u = 0.25, in the blue
    // half of the picture.
    mesh.UvChannels = {{{0, 0}, {0, 1}, {0.5f, 1}, {0.5f, 0}}};
    mesh.Submeshes = {{0, 1, 2, 0, 2, 3}};
    auto& renderer = Add({});
    renderer.SetMesh(&mesh);
    renderer.OwnValues.SetTexture("_MainTex", &picture);
    // The capture takes its sample when the lambda is created, before any tiling is set. The
    // vector holds the scale in x and y, then the offset in z and w.
    auto isAnotherColor = [&, before = At({0, 0})](const Vector4& place) {
        renderer.OwnValues.SetVector("_MainTex_ST", place);
        Color now = At({0, 0});
        return std::abs(now.g - before.g) > 0.2f;
    };
    // Whole offsets wrap around: 0.25 + 3 is again 0.25 and blue. An offset of 7.5 gives 7.75,
    // which wraps to 0.75 and green, and a scale of 3 also gives 0.75.
    EXPECT_FALSE(isAnotherColor({1, 1, 3, 0}));
    EXPECT_TRUE(isAnotherColor({1, 1, 7.5f, 0}));
    EXPECT_TRUE(isAnotherColor({3, 1, 0, 0}));
}

TEST_F(World3D, CameraConvertsBetweenScreenAndWorld) {
    camera.SetViewport({{0.5f, 0}, {0.5f, 1}});
    camera.GetTransform().SetWorldPose({1, 12, -8}, Quaternion(glm::radians(Vector3(50, 10, 0))), Vector3(1));
    for (bool orthographic : {false, true}) {
        camera.SetOrthographic(orthographic);
        for (const Vector3& position : {Vector3(0, 0, 0), Vector3(1, 2, 3)}) {
            Vector3 screen = camera.WorldToScreen(position);
            // The z of a screen position holds the depth, without which the way back to the world
            // would be ambiguous.
            EXPECT_LT(glm::distance(camera.ScreenToWorld(screen), position), 1e-3f);
            Ray ray = camera.ScreenToRay(Vector2(screen));
            // The cross product vanishes exactly if the position lies on the line of the ray.
            EXPECT_LT(glm::length(glm::cross(position - ray.origin, ray.direction)), 1e-3f);
        }
        // The viewport is the right half of the screen, so its upper left corner is at x = 50, y =
        // 100. The depth of 5 passes through unchanged.
        EXPECT_LT(glm::distance(camera.ViewportToScreen({0, 1, 5}), Vector3(50, 100, 5)), 1e-3f);
    }
}

TEST_F(World3D, VirtualCameraFollowsAndLooksAtItsTarget) {
    StageObject& target = StageObject::Create("target");
    camera.GetObject().AddComponent<CameraRigBrain>();
    auto& rig = camera.GetObject().AddComponent<CameraRigCamera>();
    rig.SetFollow(&target.GetTransform());
    rig.SetLookAt(&target.GetTransform());
    Vector3 positionBefore = camera.WorldToViewport({0, 0, 0});
    for (const Vector3& position : {Vector3(3, 1, 4), Vector3(-2, 0, 9)}) {
        target.GetTransform().SetPosition(position);
        application.Frame(0.1);
        // A single frame has to bring the target to the middle of the view at a distance of 10,
        // with no lag after the jump.
        EXPECT_LT(glm::distance(camera.WorldToViewport(position), Vector3(0.5f, 0.5f, 10)), 1e-3f);
    }
    rig.SetEnabled(false);
    application.Frame(0.1);
    // The comparison is exact, so the view has to return to the camera's own pose within one
    // frame.
    EXPECT_EQ(camera.WorldToViewport({0, 0, 0}), positionBefore) << "The camera itself hasn't moved";
}

TEST_F(World3D, RenderTextureCanHaveATransparentBackground) {
    RenderTexture& picture = RenderTexture::Create(20, 20);
    camera.SetTarget(&picture);
    camera.SetBackground(Color::Clear);
    Add(box);
    DrawCamera(camera);
    // Every channel must be zero, including alpha, where nothing was drawn. The box covers the
    // middle and must be opaque there.
    EXPECT_EQ(picture.GetSurface().Row(0)[0], 0u);
    EXPECT_EQ(picture.GetSurface().Row(10)[10] >> 24, 255u);
}

TEST_F(World3D, StaysVisibleBehindTranslucentCanvases) {
    auto addCanvas = [](int order) -> Image& {
        StageObject& object = StageObject::Create("canvas");
        auto& canvas = object.AddComponent<Canvas>();
        canvas.SetSortingOrder(order);
        auto& image = StageObject::Create("image", &object).AddComponent<Image>();
        image.GetRectTransform().Stretch();
        return image;
    };
    Image &cover = addCanvas(1), &front = addCanvas(2);
    cover.SetColor({0, 1, 0, 1});
    // Limits the red image to the left half, so that the right sample sees only the green one.
    front.GetRectTransform().SetAnchors({0, 0}, {0.5f, 1});
    front.SetColor({1, 0, 0, 0.5f});
    Color left = At({-3, 0}), right = At({3, 0});
    EXPECT_NEAR(left.r, 0.5f, 0.01f);
    EXPECT_NEAR(left.g, 0.5f, 0.01f);
    EXPECT_EQ(right, Color(0, 1, 0, 1));
    // The opaque cover hid the world completely. Now half of the blue background has to show
    // through again: 1 * (1 - 0.5) = 0.5.
    cover.SetColor({0, 1, 0, 0.5f});
    EXPECT_NEAR(At({3, 0}).b, 0.5f, 0.01f);
}

TEST_F(World3D, DarkensASurfaceOnlyWhileItsCooldownRuns) {
    MeshRenderer& body = Add(box);
    // Sampled before _Cooldown is set at all, so a value of 1 must look exactly like no value.
    Color ready = At({0, 0});
    body.OwnValues.SetFloat("_Cooldown", 0);
    EXPECT_LT(At({0, 0}).r, ready.r * 0.9f) << "The cooldown has just begun";
    body.OwnValues.SetFloat("_Cooldown", 1);
    EXPECT_EQ(At({0, 0}), ready) << "The cooldown is over";
}

TEST_F(World3D, OwnMaterialDoesNotChangeTheSharedMaterial) {
    auto& shared = DataSheet::Create<Material>();
    shared.SetFloat("_Cooldown", 0.5f);
    MeshRenderer &first = Add(box), &second = Add(box);
    first.SetMaterial(&shared);
    second.SetMaterial(&shared);
    // The reference doesn't keep the material alive; it becomes empty once the material is
    // destroyed, which the end of the test relies on.
    Ref<Material> ownMaterial = &first.OwnMaterial();
    ownMaterial->SetFloat("_Cooldown", 1);
    EXPECT_EQ(&first.OwnMaterial(), ownMaterial.Get());
    EXPECT_EQ(second.GetMaterial()->GetFloat("_Cooldown"), 0.5f);
    EXPECT_EQ(Instantiate(first).GetMaterial(), &shared) << "A copy must not lose its material with the original";
    // The shader decides which values a material has: _Alpha was never set here and reads as its
    // default of 1, and _Fill appears only with the other shader.
    EXPECT_TRUE(shared.Has("_Alpha"));
    EXPECT_EQ(shared.GetFloat("_Alpha"), 1);
    EXPECT_FALSE(shared.Has("_Fill"));
    shared.SetShader("Bubble");
    EXPECT_TRUE(shared.Has("_Fill"));
    Destroy(&first.GetObject());
    application.Frame(0.02);
    EXPECT_FALSE(ownMaterial);
}

TEST_F(World3D, SkinnedMeshFollowsItsBones) {
    StageObject& body = StageObject::Create("body");
    body.GetTransform().SetWorldPose({10, 0, 0}, Quaternion(glm::radians(Vector3(0, 90, 0))), Vector3(2));
    StageObject& bone = StageObject::Create("bone", &body);
    bone.GetTransform().SetLocalPosition({0, 1, 0});
    auto& mesh = DataSheet::Create<Mesh>();
    mesh.Vertices = {{0, 0, 0}, {0, 1, 0}};
    mesh.BoneWeights = {{{0}, {0}}, {{0}, {1}}};  // the first vertex isn't attached to any bone
    // Must be taken before the bone moves below, as it records the pose in which the vertices were
    // modeled. It shifts the second vertex from (0, 1, 0) to the bone's origin.
    mesh.BindPoses = {glm::inverse(bone.GetTransform().LocalToParent())};
    auto& skin = body.AddComponent<SkinnedMeshRenderer>();
    skin.SetMesh(&mesh);
    skin.Bones = {&bone.GetTransform()};
    bone.GetTransform().SetLocalPosition({0, 1, 3});
    auto& baked = DataSheet::Create<Mesh>();
    skin.Bake(baked);
    EXPECT_LT(glm::distance(baked.Vertices[0], Vector3(0, 0, 0)), 1e-4f);
    // The moved bone carries the vertex to (0, 1, 3), and the body's scale of 2 makes that (0, 2,
    // 6). The body's position and rotation are left out.
    EXPECT_LT(glm::distance(baked.Vertices[1], Vector3(0, 2, 6)), 1e-4f) << "With its scale, around its object";
    application.Frame(0.02);
    Bounds bounds = skin.WorldBounds();
    // The bounds do include the whole pose: the turn around y takes (0, 2, 6) to (6, 2, 0), and
    // the position adds 10 to x.
    EXPECT_LT(glm::distance(bounds.max, Vector3(16, 2, 0)), 1e-4f);
}

TEST_F(World3D, CopiedTrailDisappearsToo) {
    auto& trail = StageObject::Create("trail").AddComponent<TrailRenderer>();
    for (int frame = 0; frame < 3; ++frame) application.Frame(0.02);
    auto& copy = *Instantiate(trail.GetObject()).GetComponent<TrailRenderer>();
    EXPECT_FALSE(copy.Points.empty());
    application.Frame(0.02);
    // Has to come before the long frame, which could otherwise add a new point. That frame lasts a
    // whole lifetime, so all copied points expire in it.
    copy.IsEmitting = false;
    application.Frame(trail.Lifetime);
    EXPECT_TRUE(copy.Points.empty());
}

TEST_F(World3D, FrameAllocatesNoMemoryAfterWarmUp) {
    std::vector<Transform*> bodies;
    // The remainders of 7 and 5 give each of the 20 bodies a different place, as pairs repeat only
    // after 35.
    for (int i = 0; i < 20; ++i) bodies.push_back(&Add(Read(R"([{"size": [0.2, 1, 0.2]}])"), {i % 7, 0, i % 5}).GetTransform());
    auto& sparks = StageObject::Create("sparks").AddComponent<ParticleSystem>();
    sparks.Loop = true;
    sparks.Rate = 100;
    auto& trail = StageObject::Create("trail").AddComponent<TrailRenderer>();
    RenderTexture& picture = RenderTexture::Create(20, 20);
    camera.SetTarget(&picture);
    std::size_t before = 0;
    for (int frame = 0; frame < 60; ++frame) {
        // The first 50 frames may allocate while buffers grow; only the last ten are counted.
        // Bodies, trail and particles keep changing meanwhile, so the frames being measured aren't
        // idle.
        if (frame == 50) before = Allocations;
        for (Transform* body : bodies) body->SetLocalPosition(body->LocalPosition() + Vector3(0, 0, 0.001f));
        trail.GetTransform().SetLocalPosition({std::sin(static_cast<float>(frame)), 0, 0});
        application.Frame(0.02);
        DrawCamera(camera);
    }
    EXPECT_EQ(Allocations - before, 0u);
}

TEST(Sunlights, AffectOnlyCamerasThatShowTheirScene) {
    Application application;
    auto& sun = StageObject::Create("sun").AddComponent<Sunlight>();
    auto& camera = StageObject::Create("camera").AddComponent<Camera>();
    EXPECT_EQ(&Sunlight::Of(camera), &sun);
    camera.SetOnlyScene(&Scene::Create("cards"));
    // Of() returns a reference even when no sun matches the camera's scene, so the test compares
    // addresses.
    EXPECT_NE(&Sunlight::Of(camera), &sun);
    camera.SetOnlyScene(sun.GetObject().GetScene());
    EXPECT_EQ(&Sunlight::Of(camera), &sun);
}

}  // namespace
}  // namespace Engine
