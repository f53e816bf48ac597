/*
 * Checks that an image with a paint animation and a second image linked to it show the same
 * progress, each through a material of its own, and get their former materials back once they are
 * fully painted.
 */
#include "engine/draw/Material.h"
#include "engine/ui/Graphic.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/widgets/images/PaintAnim.h"

namespace Orvo::Render {
namespace {

struct PaintTest : TemplateTest {
    // Returns the visible fraction of the graphic, from 0 to 1.
    float Shown(const Engine::Graphic& graphic) {
        application.Frame(0.1);
        const Engine::Material* material = graphic.GetMaterial();
        // A graphic without the paint shader counts as fully visible, which is the case once
        // progress reaches 1.
        return material && material->Shader() == "Paint" ? material->GetFloat("_BlendParam") : 1;
    }
};

TEST_F(PaintTest, LinkedImagesShareThePaintProgress) {
    content.Write("data/metal.json", R"({"$type": "Material", "shader": "Colorize"})");
    auto& object = Make(R"({"name": "Both", "children": [
        {"name": "First", "components": [{"$type": "Image", "material": "data/metal"}, {"$type": "PaintAnim", "paintParameter": 0.25}]},
        {"name": "Second", "components": ["Image", {"$type": "LinkedPaintAnim", "paramSource": "#Both/First"}]}]})");
    auto &first = Get<Engine::Graphic>(object, "First"), &second = Get<Engine::Graphic>(object, "Second");
    EXPECT_EQ(Shown(first), 0.25f);
    EXPECT_EQ(Shown(second), 0.25f);
    EXPECT_NE(first.GetMaterial(), second.GetMaterial());
    auto& anim = Get<PaintAnim>(object, "First");
    // Going from 1 back to 0 makes the images take up the paint material again after they had
    // dropped it.
    for (float part : {0.75f, 1.f, 0.f, 1.f}) {
        anim.SetPaintParameter(part);
        EXPECT_EQ(Shown(first), part);
        EXPECT_EQ(Shown(second), part);
    }
    EXPECT_EQ(first.GetMaterial()->Shader(), "Colorize");
    EXPECT_EQ(second.GetMaterial(), nullptr);
}

}  // namespace
}  // namespace Orvo::Render
