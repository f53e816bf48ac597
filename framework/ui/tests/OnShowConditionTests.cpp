/*
 * Checks when conditions attached to a view take effect. Each test builds a view from JSON, then
 * calls its show and hide methods directly and flips a manual requirement in between. The enabler
 * looks at its condition only at the moment of showing, whereas the requirement toggle also
 * follows changes for as long as the view is shown.
 */
#include "engine/Application.h"
#include "engine/content/Assets.h"
#include "engine/objects/Instantiate.h"
#include "engine/tests/ContentFolder.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/stats/unlockables/ManualToggleRequirement.h"
#include "framework/stats/unlockables/SharedRequirement.h"
#include "framework/ui/conditions/OnShowConditions.h"

namespace Orvo::Conditions {
namespace {

class OnShowConditions : public testing::Test {
protected:
    // Every call writes to the same path, so loaded assets are forgotten first; otherwise an
    // earlier template could be used again.
    Engine::StageObject& Make(std::string_view json) {
        Engine::Assets::Forget();
        content.Write("templates/view.json", json);
        return Engine::Instantiate(Engine::Assets::GetTemplate("templates/view"));
    }
    Engine::ContentFolder content;
    Engine::Application application;
};

TEST_F(OnShowConditions, AreEvaluatedEachTimeTheViewIsShown) {
    auto& view = Make(R"({"name": "View", "components": [{"$type": "OnShowConditionEnabler", "objectToEnable": "#View/Badge"}],
        "children": [{"name": "Badge"}]})");
    auto& enabler = *view.GetComponent<OnShowConditionEnabler>();
    auto& badge = *view.FindChild("Badge");
    // Without a condition the object is simply enabled.
    enabler.OnShowView(nullptr);
    EXPECT_TRUE(badge.IsActive());
    auto condition = std::make_unique<Entities::Utils::ManualToggleRequirement>();
    auto& toggled = *condition;
    // The enabler owns the condition from here on, and the reference taken before the move still
    // points to it.
    enabler.Condition = std::move(condition);
    for (bool isMet : {false, true}) {
        toggled.SetEnabledValue(isMet);
        // Changing the requirement alone does nothing: the badge keeps the opposite state until
        // the view is hidden and shown again.
        EXPECT_NE(badge.IsActive(), isMet);
        enabler.OnHideView(nullptr);
        enabler.OnShowView(nullptr);
        EXPECT_EQ(badge.IsActive(), isMet);
    }
}

TEST_F(OnShowConditions, RequirementChangesItsToggleOnlyWhileShown) {
    content.Write("data/vip.json", R"({"$type": "SharedRequirementDefinition", "requirement": {"$type": "ManualToggleRequirement"}})");
    auto& view = Make(
        R"({"name": "View", "components": ["ToggleStageObject", {"$type": "OnShowRequirementToggle", "toggle": "#View",
        "requirement": {"$type": "SharedRequirement", "definition": "data/vip"}}]})");
    auto& shown = *view.GetComponent<OnShowRequirementToggle>();
    auto& toggle = *view.GetComponent<StateControls::AToggleableBehaviour>();
    // The cast relies on the type named in data/vip.json. The view refers to the same definition,
    // so a change made here reaches its toggle.
    auto& vip = static_cast<Entities::Utils::ManualToggleRequirement&>(
        *Engine::Assets::Load<Unlockables::SharedRequirementDefinition>("data/vip")->Requirement());
    shown.OnShowView(nullptr);
    EXPECT_FALSE(toggle.State());
    vip.SetEnabledValue(true);
    EXPECT_TRUE(toggle.State());
    shown.OnHideView(nullptr);
    vip.SetEnabledValue(false);
    // The change to false came while the view was hidden, so the toggle keeps its last state until
    // the next show.
    EXPECT_TRUE(toggle.State());
    shown.OnShowView(nullptr);
    EXPECT_FALSE(toggle.State());
}

}  // namespace
}  // namespace Orvo::Conditions
