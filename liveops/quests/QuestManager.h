#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/saving/containers/ReplaceableVariable.h"
#include "framework/scheduling/timers/ITimerManager.h"
#include "game/level/fight/Fwd.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "liveops/seasons/modules/IModuleWithMoney.h"
#include "services/news/INewsFeed.h"

namespace Orvo::Seasonality {
enum class SeasonState;
class SeasonInstance;
class SeasonalityManager;
}  // namespace Orvo::Seasonality

namespace Orvo::QuestSystem {

// Saves the quests of all categories. See docs/quests.md.
class QuestsSave : public Saving::APersistentSaveRoot {
public:
    static void Describe(Engine::TypeBuilder<QuestsSave>& type);
    void Initialize() override;
    std::shared_ptr<QuestCategoryData> CategoryData(const std::string& category);
    const std::map<std::string, std::shared_ptr<QuestCategoryData>>& Categories() const { return _categories; }

private:
    void ReadCategories(std::map<std::string, std::shared_ptr<QuestCategoryData>> categories) { _categories = std::move(categories); }

    std::map<std::string, std::shared_ptr<QuestCategoryData>> _categories;
};

class QuestsDataVariable : public Saving::NotifiesWhenReplaced<Saving::APersistentTreeVariable<QuestsSave>> {
protected:
    std::string SerializeData(const Engine::JsonSerializer& serializer) override;
};

// Runs the active categories, and shows badges for new and claimable quests.
class QuestManager : public Loader::ALoadableServiceManager<QuestManager, Timer::ITimerManager, Rewards::IGlobalRewardClaimer, News::INewsFeed> {
public:
    static void Describe(Engine::TypeBuilder<QuestManager>& type);

    const std::vector<Engine::Ref<AQuestCategoryDefinition>>& QuestCategories() const { return _categories; }
    // Adds a temporary category, such as a season's. Does nothing if it is already active.
    void AddQuestCategory(AQuestCategoryDefinition& category);
    // Removes the category's quests and history, even if it isn't active. Unclaimed rewards are sent by letter, except for currencies of the season.
    void EndQuestCategory(AQuestCategoryDefinition& category, const Seasonality::SeasonMoney& money = {});
    // Call the functions of QuestCategoryInstance for all active categories.
    void ResetQuests();
    void ClearQuests();
    void ClearArchive();

    // The following functions are for categories.
    std::shared_ptr<QuestCategoryData> DataOf(const AQuestCategoryDefinition& category) const;
    void ResetIfDue(AQuestCategoryDefinition& category);
    // Returns false while the player can't see any quests. Quests can already count then, but they aren't replaced.
    bool AreQuestsUnlocked() const;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;
    void OnDestroy() override;

private:
    struct Badge {
        static void Describe(Engine::TypeBuilder<Badge>& type);
        Engine::Ref<AQuestCategoryDefinition> Category;
        Engine::Ref<NotificationIcons::GlobalNotificationHolder> Holder;
        bool CountsNew = false;
        bool CountsClaimable = true;
        std::shared_ptr<Unlockables::IRequirement> Requirement;  // the badge is off unless this is met
    };
    void BeginWithSeasons(Seasonality::SeasonalityManager& seasons);
    void Begin(AQuestCategoryDefinition& category);
    void OnSaveReplaced();
    void OnSeasonsRefreshed();
    void OnSeasonStateChanged(Seasonality::SeasonInstance&, Seasonality::SeasonState);
    void OnRunEnded(const Entities::Level::RunEndedEvent&);
    void AddUnlockedQuests();
    void UpdateBadges();
    void RecordUnlockDay();
    bool Has(const AQuestCategoryDefinition& category) const {
        return std::ranges::count(_categories, &category, &Engine::Ref<AQuestCategoryDefinition>::Get);
    }

    std::vector<Engine::Ref<AQuestCategoryDefinition>> _categories;
    std::vector<Badge> _badges;
    Engine::Ref<QuestsDataVariable> _data;
    std::shared_ptr<Unlockables::IRequirement> _opening;
    Engine::Ref<Saving::PersistentIntVariable> _dayOfOpening;  // the player's login day on which _opening was first met; negative before that
};

}  // namespace Orvo::QuestSystem
