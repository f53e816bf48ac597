#include "engine/types/Type.h"
#include "framework/stats/conditions/AComparingCondition.h"
#include "framework/stats/unlockables/ARequirement.h"
#include "liveops/quests/QuestCategoryGroup.h"

// Conditions and requirements about the player's quests.
namespace Orvo::QuestSystem {

// Base class for conditions that compare a number, such as the resets of a category. Without a category, the condition is never true.
class ACategoryCountCondition : public Conditions::AIntCondition {
public:
    static void Describe(Engine::TypeBuilder<ACategoryCountCondition>& type) {
        type.Base<Conditions::AIntCondition>();
        type.Field<&ACategoryCountCondition::_category>().Needed();
    }

protected:
    std::optional<int> TryGetValue() const override { return _category ? std::optional(Count(_category->RunningCategory())) : std::nullopt; }
    virtual int Count(const QuestCategoryInstance& category) const = 0;

private:
    Engine::Ref<AQuestCategoryDefinition> _category;  // the category that is counted
};

// Compares the number of times that the category was reset.
class CategoryResetsCountCondition : public ACategoryCountCondition {
protected:
    int Count(const QuestCategoryInstance& category) const override { return category.ResetsCount(); }
};

// Compares the number of quests that the category has now. Optionally, former quests count, too.
class CurrentQuestsCondition : public ACategoryCountCondition {
public:
    static void Describe(Engine::TypeBuilder<CurrentQuestsCondition>& type) {
        type.Base<ACategoryCountCondition>();
        type.Fields<&CurrentQuestsCondition::_onlyUncompleted, &CurrentQuestsCondition::_countArchived>();
    }

protected:
    int Count(const QuestCategoryInstance& category) const override {
        // Quests of a locked category can't be completed, so they don't count as uncompleted.
        auto counts = [this](const Quest& quest) { return !_onlyUncompleted || (!quest->IsCompleted() && quest->Category()); };
        auto count = std::ranges::count_if(category.CurrentQuests(), counts) + (_countArchived ? category.ArchivedCount() : 0);
        return static_cast<int>(count);
    }

private:
    bool _onlyUncompleted = false;
    bool _countArchived = false;
};

// True if all quests of the category are completed and claimed.
class QuestCategoryCompletedRequirement : public Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<QuestCategoryCompletedRequirement>& type) {
        type.SaveName("QuestCategoryCompleted").Base<ABoolRequirement>();
        type.Field<&QuestCategoryCompletedRequirement::_category>().Needed();
        type.Saved("_Category", &QuestCategoryCompletedRequirement::_category);
    }
    void RegisterListeners() override {
        if (_category) ListenTo(_category->RunningCategory().StateUpdated.AtEndOfFrame);
    }

protected:
    bool GetValue() const override { return _category && _category->RunningCategory().IsCompletedAndClaimed(); }

private:
    Engine::Ref<AQuestCategoryDefinition> _category;
};
class QuestCategoryGroupCompletedRequirement : public Unlockables::ABoolRequirement {
public:
    static void Describe(Engine::TypeBuilder<QuestCategoryGroupCompletedRequirement>& type) {
        type.SaveName("QuestCategoryGroupCompleted").Base<ABoolRequirement>();
        type.Field<&QuestCategoryGroupCompletedRequirement::_categoryGroup>().Needed();
        type.Saved("_CategoryGroup", &QuestCategoryGroupCompletedRequirement::_categoryGroup);
    }
    void RegisterListeners() override {
        if (_categoryGroup) ListenTo(_categoryGroup->StateUpdated);
    }

protected:
    bool GetValue() const override { return _categoryGroup && _categoryGroup->IsCompletedAndClaimed(); }

private:
    Engine::Ref<QuestCategoryGroup> _categoryGroup;
};

static const Engine::Described<CategoryResetsCountCondition> described;

}  // namespace Orvo::QuestSystem
