/*
 * Checks the path of a visual value from a preset to the object on the stage, and the gradients
 * that colours can come from. Presets in a bundle pair an ID with a value; switchers in the
 * display pair an ID with a target; ApplyPresets brings the two together. The fixture builds the
 * display, an image and two IDs that the tests share. The gradient tests need none of this and
 * stand alone.
 */
#include <gmock/gmock.h>

#include "engine/Application.h"
#include "engine/draw/Texture.h"
#include "engine/json/JsonSerializer.h"
#include "engine/tests/ContentFolder.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/Gradient1D.h"
#include "framework/core/presentation/visuals/VisualPresets.h"
#include "framework/core/presentation/visuals/VisualSwitchers.h"

namespace Orvo::VisualPresets {
namespace {

using Engine::Color;
using Engine::DataSheet;
using Engine::StageObject;

class Visuals : public testing::Test {
protected:
    template <class T>
    static T& ID(std::string id) {
        // The string serves as sheet name and as save ID, so it is moved only in its second use.
        T& visualID = DataSheet::Create<T>(id);
        visualID.SetSaveID(std::move(id));
        return visualID;
    }
    template <class Switcher>
    Switcher& AddSwitcher() {
        // The display owns the switcher. The cast holds because the element was created as a
        // Switcher just before, and the reference stays good when the list grows, since the object
        // has its own allocation.
        return static_cast<Switcher&>(*display.Switchers.emplace_back(std::make_unique<Switcher>()));
    }

    // Members are built in this order and destroyed in reverse, so the application exists before
    // the first object and outlasts these members.
    Engine::Application application;
    StageObject& object = StageObject::Create("object");
    VisualPresetDisplay& display = object.AddComponent<VisualPresetDisplay>();
    Engine::Image& image = object.AddComponent<Engine::Image>();
    ColorVisualID& rarity = ID<ColorVisualID>("Rarity");
    StringVisualID& title = ID<StringVisualID>("Title");
};

TEST_F(Visuals, PresetsAcceptOnlyValuesOfTheirType) {
    VisualPresetBundle bundle;
    auto& sprites = bundle.AddPreset<SpriteVisualPreset>();
    auto& colors = bundle.AddPreset<ColorVisualPreset>();
    // The order isn't that of adding: colours come first although sprites were added before them.
    EXPECT_THAT(bundle.EnumeratePresets(), testing::ElementsAre(&colors, &sprites));
    // Two elements may share an ID. Setting it adds no third, as the count of 2 at the end shows.
    colors.Elements.push_back({&rarity, Color::Black});
    colors.Elements.push_back({&rarity, Color::Clear});

    EXPECT_TRUE(bundle.TrySet(&rarity, Color::White));
    EXPECT_FALSE(bundle.TrySet(&rarity, std::string("white")));
    EXPECT_FALSE(bundle.TrySet(&title, Color::White));
    // A sprite preset exists, but it has no element for this ID, and TrySet doesn't add one.
    EXPECT_FALSE(bundle.TrySet(&ID<SpriteVisualID>("Icon"), Engine::Ref<Engine::Sprite>()));
    EXPECT_EQ(*bundle.TryGetValueByUniqueID<ColorVisualPreset>("Rarity"), Color::White);
    EXPECT_EQ(bundle.TryGetValueByUniqueID<ColorVisualPreset>("Title"), nullptr);

    sprites.Elements.resize(1);
    EXPECT_EQ(sprites.TryGetFirstPresetValue(), nullptr) << "The only element has no sprite";
    EXPECT_EQ(colors.TryGetFirstPresetValue(), &colors.Elements[0].PresetValue);

    // Copying a bundle copies its presets too: clearing those of the copy leaves the original's
    // elements in place.
    VisualPresetBundle copy = bundle;
    copy.TryGetPreset<ColorVisualPreset>()->ClearElements();
    EXPECT_EQ(colors.ElementsCount(), 2u);
}

TEST_F(Visuals, LaterPresetsOverrideEarlierPresets) {
    auto& colors = AddSwitcher<ColorVisualSwitcher>();
    StageObject& other = StageObject::Create("other");
    auto& gone = other.AddComponent<Engine::Image>();
    colors.Elements = {{true, &gone, &rarity}, {true, &image, &rarity}, {false, &image, &ID<ColorVisualID>("Other")}};
    auto& text = StageObject::Create("text").AddComponent<Engine::Text>();
    AddSwitcher<StringVisualSwitcher>().Elements = {{true, &text, &title}};
    // The first colour element now points to a destroyed image. Applying has to get past it and
    // still reach the second element with the same ID.
    Engine::DestroyNow(&other);

    auto& shared = DataSheet::Create<VisualPresetDefinition>("shared");
    shared.Bundle.AddPreset<ColorVisualPreset>().Set(&rarity, Color::Black);
    shared.Bundle.AddPreset<StringVisualPreset>().Set(&title, "common");
    VisualPresetDefinedBundle bundle;
    // The bundle's own red wins over the black of its definition, while the title, which only the
    // definition sets, still comes through. The null entry is skipped.
    bundle.Definitions = {&shared, nullptr};
    bundle.AddPreset<ColorVisualPreset>().Set(&rarity, {1, 0, 0, 1});
    display.ApplyPresets(&bundle);
    EXPECT_EQ(image.GetColor(), (Color{1, 0, 0, 1}));
    EXPECT_EQ(text.GetText(), "common");
    // In a list the first bundle wins: its red stays although the shared bundle, named later, sets
    // black.
    display.ApplyPresets({&bundle, nullptr, &shared.Bundle});
    EXPECT_EQ(image.GetColor(), (Color{1, 0, 0, 1}));
    display.ApplyPresets(&shared);
    EXPECT_EQ(image.GetColor(), Color::Black);
}

TEST_F(Visuals, PrefabPresetReplacesTheChildren) {
    Engine::ContentFolder content;
    content.Write("templates/sword.json", R"({"name": "Sword"})");
    StageObject& before = StageObject::Create("before", &object);
    auto& slot = ID<PrefabVisualID>("Model");
    AddSwitcher<PrefabVisualSwitcher>().Elements = {{true, &object.GetTransform(), &slot}};
    VisualPresetBundle bundle;
    bundle.AddPreset<AsyncPrefabVisualPreset>().Set(&slot, Engine::AssetReference<StageObject>("templates/sword"));
    Engine::Ref<StageObject> replaced = &before;
    // The second round applies the same preset to an object that already has its Sword; one child
    // must remain, not two.
    for (int i = 0; i < 2; ++i) {
        display.ApplyPresets(&bundle);
        // The prefab loads asynchronously, so frames run until it appears. The limit of 100 turns
        // a failed load into a failed check instead of an endless loop.
        for (int frame = 0; frame < 100 && !object.FindChild("Sword"); ++frame) application.Frame(0.01);
    }
    EXPECT_FALSE(replaced);
    // ASSERT stops the test here, because the next line reads the first child.
    ASSERT_EQ(object.Children().size(), 1u);
    EXPECT_EQ(object.Children()[0]->Name(), "Sword");
}

TEST(Gradients, InterpolateBetweenKeys) {
    DataStructures::GradientMultiKey1D gradient;
    // Positions before the first key give the colour of that key.
    EXPECT_EQ(gradient.Evaluate(-1), (Color{0, 1, 0, 1}));
    EXPECT_EQ(gradient.Evaluate(0.5f), (Color{0.5f, 0.5f, 0, 1}));
    auto steps = DataStructures::GradientMultiKey1D::Create(3);
    steps.SetPosition(1, 0.5f);
    steps.SetColor(2, 1, Color::White);
    EXPECT_EQ(steps.Evaluate(0.4f), Color::Clear);
    // 0.75 is halfway between the clear key at 0.5 and the white key at 1, so each channel is 0.5.
    EXPECT_EQ(steps.Evaluate(0.75f), (Color{0.5f, 0.5f, 0.5f, 0.5f}));
    EXPECT_THROW(steps.SetColor(3, Color::White), std::out_of_range);
}

TEST(Gradients, KindDefinesHowManyCornersCount) {
    using DataStructures::ColorGradientKind;
    Color a{1, 0, 0, 1}, b{0, 1, 0, 1}, c{0, 0, 1, 1}, d = Color::White;
    DataStructures::ColorGradient gradient(Engine::CornerColors{a, b, c, d});
    EXPECT_EQ(gradient.Corners(), gradient);
    // Horizontal repeats the first pair of corners, Vertical takes the first corner of each pair,
    // and Single uses one corner everywhere. The default kind keeps all four.
    for (auto [kind, corners] : {std::pair{ColorGradientKind::Single, Engine::CornerColors{a, a, a, a}},
                                 {ColorGradientKind::Horizontal, {a, b, a, b}},
                                 {ColorGradientKind::Vertical, {a, a, c, c}}}) {
        gradient.kind = kind;
        EXPECT_EQ(gradient.Corners(), corners);
    }
}

}  // namespace
}  // namespace Orvo::VisualPresets
