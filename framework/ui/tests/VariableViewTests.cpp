/*
 * Checks that UI components and the variable assets behind them stay in step, in both directions.
 * The fixture writes three variables as JSON; each test builds one object from a list of
 * components, then changes the variable or clicks and looks at the other side. Components and test
 * load a variable by the same path and so share its value.
 */
#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/saving/variables/Variables.h"
#include "framework/ui/variables/VariableViews.h"

namespace Orvo::DataStructures {
namespace {

class Lamp : public StateControls::AToggleableBehaviour {
public:
    static void Describe(Engine::TypeBuilder<Lamp>& type) { type.Base<AToggleableBehaviour>(); }

private:
    // Nothing to draw: the tests read the state that the base class keeps.
    void UpdateState(bool) override {}
};
const Engine::Described<Lamp> described;

class VariableViews : public testing::Test {
protected:
    VariableViews() {
        content.Write("data/speed.json", R"({"$type": "FloatVariable", "initialValue": 2.5})");
        content.Write("data/lives.json", R"({"$type": "IntVariable", "initialValue": 4})");
        content.Write("data/vibration.json", R"({"$type": "BoolVariable"})");
    }
    Engine::StageObject& Show(std::string_view components) {
        // The "id" lets components refer to their own object as "#view".
        content.Write("templates/view.json", fmt::format(R"({{"id": "view", "components": [{}]}})", components));
        return Engine::Instantiate(Engine::Assets::GetTemplate("templates/view"));
    }
    // Declared before the application and therefore destroyed after it, so the files outlast their
    // user.
    Engine::ContentFolder content;
    Engine::Application application;
};

TEST_F(VariableViews, DisplayFollowsItsVariableWhileShown) {
    Engine::StageObject& view = Show(R"("Text", {"$type": "VariableDisplay", "textField": "#view", "propertyToDisplay": "data/speed",
                                        "useTextAdditions": true, "prefix": "x", "suffix": "!"})");
    auto& text = *view.GetComponent<Engine::Text>();
    EXPECT_EQ(text.GetText(), "x2.50!");
    auto& speed = *Engine::Assets::Load<FloatVariable>("data/speed");
    speed.SetValue(3);
    EXPECT_EQ(text.GetText(), "x3.00!");
    // A hidden display must stop following: the value 4 set below doesn't reach the text.
    view.SetActive(false);
    speed.SetValue(4);
    EXPECT_EQ(text.GetText(), "x3.00!");
}

TEST_F(VariableViews, ButtonTogglesAndShowsItsVariable) {
    Engine::StageObject& view =
        Show(R"("Button", "Lamp", {"$type": "BoolVariableToggleButton", "boolVariable": "data/vibration", "button": "#view", "toggle": "#view"})");
    auto& vibration = *Engine::Assets::Load<BoolVariable>("data/vibration");
    // The variable has no initial value in its file and starts as false, so one click makes it
    // true.
    view.GetComponent<Engine::Button>()->Click();
    EXPECT_TRUE(vibration.GetValue());
    EXPECT_TRUE(view.GetComponent<Lamp>()->State());
    // A change from outside must reach the lamp too, not just one made by the button.
    vibration.SetValue(false);
    EXPECT_FALSE(view.GetComponent<Lamp>()->State());
}

TEST_F(VariableViews, ClickSetsTheValue) {
    Engine::StageObject& view = Show(R"({"$type": "SetIntVariableValueOnClick", "variable": "data/lives", "valueToSet": 5})");
    Engine::PointerEvent click;
    // Calls the handler directly, so neither a canvas nor a touch is needed.
    view.GetComponent<SetIntVariableValueOnClick>()->OnPointerClick(click);
    EXPECT_EQ(Engine::Assets::Load<IntVariable>("data/lives")->GetValue(), 5);
}

}  // namespace
}  // namespace Orvo::DataStructures
