/*
 * Checks how small displays react to the objects and asset references they are given. In the first
 * test, a parent display passes one object on to a name text, a toggle and a colour display, and
 * the objects differ in which source interfaces they implement. The second test works with its own
 * content folder and changes an asset reference on a shown display. It lets frames pass between
 * its steps, so that loading and unloading can take place before the result is checked.
 */
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "framework/saving/tests/SavingTest.h"
#include "framework/ui/tests/TemplateTest.h"
#include "framework/ui/widgets/atomic/AAsyncRefDisplay.h"
#include "framework/ui/widgets/atomic/TextAtomicUI.h"
#include "framework/ui/widgets/atomic/VisualPresetAtomicUI.h"

namespace Orvo::CustomUI {
namespace {

using VisualPresets::ColorVisualID;
using VisualPresets::ColorVisualPreset;

class Nameless : public Engine::Tracked {};

class Tower : public Engine::Tracked, public INameTextSource, public IVisualPresetBundleSource {
public:
    std::string Name() const override { return "Archers"; }
    const VisualPresets::VisualPresetBundle* GetVisualPresetBundle() const override { return &bundle; }

    VisualPresets::VisualPresetBundle bundle;
};

// Offers a colour preset twice, in the inherited bundle and directly, so that a test can tell
// which source is preferred.
class PaintedTower : public Tower, public IColorPresetSource {
public:
    const ColorVisualPreset* ColorPreset() const override { return &paint; }

    ColorVisualPreset paint;
};

class AtomicDisplays : public TemplateTest {};

TEST_F(AtomicDisplays, ShowOnlyTheDataTheySupport) {
    content.Write("data/body.json", R"({"$type": "ColorVisualID"})");
    auto& made = Make(R"({"components": [{"$type": "ParentAtomicDisplay", "displays": ["#made/Name", "#made/Named", "#made/Color"]}],
        "children": [
            {"name": "Name", "components": ["Text", {"$type": "NameTextAtomicUI", "text": "#made/Name"}]},
            {"name": "Named", "components": ["ToggleStageObject", {"$type": "NameTextAvailabilityAtomicUI", "toggle": "#made/Named"}]},
            {"name": "Color", "components": [{"$type": "Image", "$id": "image"},
                {"$type": "ColorPresetAtomicUI", "switcher": {"elements": [{"target": "#image", "visualId": "data/body"}]}}]}]})");
    auto& display = Get<ParentAtomicDisplay>(made);
    auto& name = Get<Engine::Text>(made, "Name");
    auto& named = Get<StateControls::AToggleableBehaviour>(made, "Named");
    auto& image = Get<Engine::Image>(made, "Color");

    auto* body = Engine::Assets::Load<ColorVisualID>("data/body");
    PaintedTower tower;
    display.DisplayObject(&tower);
    EXPECT_EQ(name.GetText(), "Archers");
    EXPECT_TRUE(named.State());
    EXPECT_EQ(image.GetColor(), Engine::Color::White) << "Neither has a colour yet";

    // Red goes into the bundle and later green into the tower's own preset, so the colour of the
    // image tells which of the two was read.
    tower.bundle.AddPreset<ColorVisualPreset>().Set(body, {1, 0, 0, 1});
    display.DisplayObject(&tower);
    EXPECT_EQ(image.GetColor(), Engine::Color::White) << "Its own preset counts, though it is empty";
    tower.paint.Set(body, {0, 1, 0, 1});
    display.DisplayObject(&tower);
    EXPECT_EQ(image.GetColor(), (Engine::Color{0, 1, 0, 1}));

    // Without IColorPresetSource there is no preset that could hide the bundle, so the bundle's
    // red appears this time.
    Tower plain;
    plain.bundle.AddPreset<ColorVisualPreset>().Set(body, {1, 0, 0, 1});
    display.DisplayObject(&plain);
    EXPECT_EQ(image.GetColor(), (Engine::Color{1, 0, 0, 1}));

    // Nameless implements none of the source interfaces, and 7 isn't even an object. The text
    // keeps its last content, while the availability toggle goes to false.
    Nameless nameless;
    display.DisplayObject(&nameless);
    display.DisplayObject(7);
    EXPECT_EQ(name.GetText(), "Archers");
    EXPECT_FALSE(named.State());
}

class ColorTranslator : public Saving::AsyncDefinitionsTranslator<ColorVisualID> {};
const Engine::Described<ColorTranslator> describedColors;

class AsyncDisplays : public Saving::SavingTest {};

TEST_F(AsyncDisplays, KeepTheirAssetsLoadedOnlyWhileShown) {
    auto write = [&](std::string_view id, std::string_view text) { Engine::WriteFile(folder / fmt::format("content/{}.json", id), text); };
    write("GlobalData", R"({"$type": "GlobalData", "registeredDataSheets": [{"type": "ColorTranslator", "asset": "colors"}]})");
    // Nothing is preloaded, so a colour that is found loaded further down can be put down to the
    // display's reference.
    write("colors", R"({"$type": "ColorTranslator", "preloadOnStartup": false,
                        "storages": [{"saveID": "r", "assetReference": "red"}, {"saveID": "b", "assetReference": "blue"}]})");
    for (const char* color : {"red", "blue"}) write(color, R"({"$type": "ColorVisualID"})");
    Engine::Content::Open(folder / "content");
    Restart();
    auto pass = [&] {
        for (int i = 0; i < 5; ++i) Frame();
    };
    pass();
    class Display : public AAsyncRefDisplay<ColorVisualID> {
    public:
        std::string received;

    private:
        // Null arrives here too, namely while a new reference has no asset yet, so it must be
        // handled before the name is read.
        void UpdateDisplay(ColorVisualID* color) override { received += color ? color->Name() + " " : "none "; }
    };
    auto& display = Engine::StageObject::Create("display").AddComponent<Display>();
    auto* colors = Data::GlobalData::Get<ColorTranslator>();
    display.OnShowView(nullptr);
    for (const char* color : {"r", "b"}) {
        display.SetReference(Saving::AsyncDefRef<ColorVisualID>(color));
        pass();
    }
    EXPECT_FALSE(colors->FindLoaded("r"));
    EXPECT_TRUE(colors->FindLoaded("b"));
    display.OnHideView(nullptr);
    pass();
    EXPECT_FALSE(colors->FindLoaded("b"));
    // The reference outlives the hiding. Showing the display loads the blue asset again without
    // another SetReference.
    display.OnShowView(nullptr);
    pass();
    // "red" comes from the first reference, "none" from the change to the second, and "blue" once
    // that is loaded. The last "blue" follows from showing the display again. Showing it without a
    // reference and hiding it add nothing.
    EXPECT_EQ(display.received, "red none blue blue ");
}

}  // namespace
}  // namespace Orvo::CustomUI
