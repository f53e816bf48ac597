/*
 * Treats several categories as one and starts them anew once all are finished. The group forwards
 * the end-of-frame updates of its categories as its own signal, and the controller answers with
 * CheckForReset. A reset changes the categories, which leads to another update and check; this
 * ends as soon as a category has an unclaimed quest or the limit is reached.
 */
#include "liveops/quests/QuestCategoryGroup.h"

#include "engine/types/Type.h"

namespace Orvo::QuestSystem {

bool QuestCategoryGroup::IsCompletedAndClaimed() const {
    // An empty reference is skipped and doesn't block the group, but a category without valid
    // quests does, because it doesn't count as completed.
    return std::ranges::all_of(_categories, [](const auto& category) { return !category || category->RunningCategory().IsCompletedAndClaimed(); });
}

void QuestCategoryGroup::ResetQuests() {
    for (const auto& category : _categories) {
        if (category) category->RunningCategory().ResetQuests();
    }
}

void QuestCategoryGroup::PlayModeStarted() {
    for (const auto& category : _categories) {
        if (category) _subscriptions.Listen(category->RunningCategory().StateUpdated.AtEndOfFrame, {&StateUpdated, &Engine::Signal<>::Dispatch});
    }
}

void QuestCategoryGroupResetController::OnCreate() {
    _categoryGroup->StateUpdated.AddListener({this, &QuestCategoryGroupResetController::CheckForReset});
}

// Resets the group if it is completed. Saves the number of resets first, because a listener may complete the new quests at once.
void QuestCategoryGroupResetController::CheckForReset() {
    int resetCount = _resetsCount ? _resetsCount->GetValue() : 0;
    // A limit of 0 or less means no limit. With a limit of 3, the reset at count 2 is the last and
    // saves 3.
    bool mayReset = _maxResetsCount <= 0 || resetCount < _maxResetsCount;
    if (!mayReset || !_categoryGroup->IsCompletedAndClaimed()) return;
    if (_resetsCount) _resetsCount->SetValue(resetCount + 1, Saving::DirtyFlag::OnEndOfFrame);
    _categoryGroup->ResetQuests();
}

void QuestCategoryGroup::Describe(Engine::TypeBuilder<QuestCategoryGroup>& type) { type.Field<&QuestCategoryGroup::_categories>().Needed(); }
void QuestCategoryGroupResetController::Describe(Engine::TypeBuilder<QuestCategoryGroupResetController>& type) {
    type.Field<&QuestCategoryGroupResetController::_categoryGroup>().Needed();
    type.Fields<&QuestCategoryGroupResetController::_maxResetsCount, &QuestCategoryGroupResetController::_resetsCount>();
    type.Check([](const QuestCategoryGroupResetController& controller) {
        // Without a variable, CheckForReset reads a count of 0 each time, which stays below any
        // positive limit.
        bool isEndless = controller._maxResetsCount > 0 && !controller._resetsCount;
        return isEndless ? "Nothing counts the resets, so they never end. Set a variable as resetsCount." : "";
    });
}

}  // namespace Orvo::QuestSystem
