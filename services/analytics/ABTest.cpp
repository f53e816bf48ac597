/*
 * Implements the change of the assigned A/B test, the text form of a build's test, and the
 * descriptions that map members to keys. A changed assignment moves the old one to the history and
 * marks the save object dirty.
 */
#include "services/analytics/ABTest.h"

#include "engine/types/Type.h"

namespace Orvo::Analytics::ABTesting {

std::string AbTestContextConfig::ToString() const {
    // The variant alone decides this, so a config with a test name but the variant NotInTesting
    // also ends here.
    if (!IsInTesting()) return "Not a part of AB test";
    return fmt::format("Is in ab test: {}\n Variant: {} \n Desc: {}", _testName, Engine::EnumText(_variantId), _variantDesc);
}

void ABTestContextSO::SetAssignedAbTest(std::optional<ABTestConfigSaveEntry> entry) {
    const auto& past = _currentlyAssignedTest;
    // Has to run before the assignment below, because past refers to the member that is
    // overwritten. If the current test is {"shop", V1} and {"map", Base} is assigned, {"shop", V1}
    // joins the history unless an equal entry is there. Assigning nullopt archives the current
    // test in the same way and leaves none assigned.
    if (past && std::ranges::find(_pastAssignedTests, *past) == _pastAssignedTests.end()) _pastAssignedTests.push_back(*past);
    _currentlyAssignedTest = std::move(entry);
    SetDirty(Saving::DirtyFlag::OnEndOfFrame);
}

void AbTestContextConfig::Describe(Engine::TypeBuilder<AbTestContextConfig>& type) {
    using Self = AbTestContextConfig;
    type.Both("name", &Self::_testName);
    type.Both("var", &Self::_variantId);
    type.Both("desc", &Self::_variantDesc);
    type.Both("target_users", &Self::_targetUsers);
    type.Both("activation_event", &Self::_activationEvent);
    type.Both("other_segmentation", &Self::_otherSegmentation);
}
void ABTestConfigSaveEntry::Describe(Engine::TypeBuilder<ABTestConfigSaveEntry>& type) {
    type.Saved<&ABTestConfigSaveEntry::TestId>();
    type.Saved("testVar", &ABTestConfigSaveEntry::TestVariant);
}
void ABTestContextSO::Describe(Engine::TypeBuilder<ABTestContextSO>& type) {
    type.Saved("pastTests", &ABTestContextSO::_pastAssignedTests).Replace();
    type.Saved("assignedTest", &ABTestContextSO::_currentlyAssignedTest);
}
static const Engine::Described<AbTestContextVariable> described;

}  // namespace Orvo::Analytics::ABTesting
