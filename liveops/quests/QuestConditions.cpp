#include "liveops/quests/QuestConditions.h"

#include "engine/types/Type.h"

namespace Orvo::QuestSystem {

int CurrentQuestsCondition::Count(const QuestCategoryInstance& category) const {
    auto counts = [this](const Quest& quest) { return !_onlyUncompleted || !quest->IsCompleted(); };
    auto count = std::ranges::count_if(category.CurrentQuests(), counts) + (_countArchived ? category.ArchivedCount() : 0);
    return static_cast<int>(count);
}

void QuestCategoryCompletedRequirement::RegisterListeners() {
    if (!_category) return;
    auto& updated = _category->AtWork().StateUpdated;
    Engine::Action<> listener(this, &QuestCategoryCompletedRequirement::DispatchStateChanged);
    updated.AddEOFListener(listener);
    _sources.EndWith([quests = Engine::Ref(&updated), listener] {
        if (quests) quests->RemoveEOFListener(listener);
    });
}
void QuestCategoryGroupCompletedRequirement::RegisterListeners() {
    if (_categoryGroup) Follow(_categoryGroup->StateUpdated);
}

void ACategoryCountCondition::Describe(Engine::TypeBuilder<ACategoryCountCondition>& type) {
    type.Base<Conditions::AIntCondition>();
    type.Field<&ACategoryCountCondition::_category>();
}
void CurrentQuestsCondition::Describe(Engine::TypeBuilder<CurrentQuestsCondition>& type) {
    type.Base<ACategoryCountCondition>();
    type.Fields<&CurrentQuestsCondition::_onlyUncompleted, &CurrentQuestsCondition::_countArchived>();
}
void QuestCategoryCompletedRequirement::Describe(Engine::TypeBuilder<QuestCategoryCompletedRequirement>& type) {
    type.Base<ABoolRequirement>();
    type.Field<&QuestCategoryCompletedRequirement::_category>();
}
void QuestCategoryGroupCompletedRequirement::Describe(Engine::TypeBuilder<QuestCategoryGroupCompletedRequirement>& type) {
    type.Base<ABoolRequirement>();
    type.Field<&QuestCategoryGroupCompletedRequirement::_categoryGroup>();
}
static const Engine::Described<CategoryResetsCountCondition> resets;

}  // namespace Orvo::QuestSystem
