/*
 * Keeps the active quest categories running and their data saved. Categories begin once the
 * seasons are available, or when they are added later. From then on the manager passes season
 * changes, ended runs and replaced saves on to them, and recounts the badges when their state
 * changes. QuestsSave holds the data of each category under its save ID, and QuestsDataVariable
 * writes it. Loops that call categories use a copy of the list, because such a call may add or
 * remove categories.
 */
#include "liveops/quests/QuestManager.h"

#include "engine/types/Type.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/game/AGame.h"
#include "framework/scheduling/timers/TimerUtils.h"
#include "framework/scheduling/timers/UniqueLoginDaysHandler.h"
#include "framework/ui/widgets/notifications/NotificationHolders.h"
#include "game/level/fight/run/RunEvents.h"
#include "liveops/seasons/SeasonalityManager.h"

namespace Orvo::QuestSystem {

using Core::AGame;
namespace TimerUtils = Timer::TimerUtils;

// Replaces missing data and drops quests that couldn't be read, because later code, such as
// SerializeData, uses the entries without checking for null.
void QuestsSave::Initialize() {
    for (auto& [id, data] : _categories) {
        if (!data) data = std::make_shared<QuestCategoryData>();
        std::erase(data->CurrentQuests, nullptr);
    }
    RegisterNodes(_categories);
}

std::shared_ptr<QuestCategoryData> QuestsSave::CategoryData(const std::string& category) {
    // Adds an empty entry for an unknown ID, so even a lookup makes the category part of the save.
    // Only new data is registered here, as Initialize has registered what was loaded.
    auto& data = _categories[category];
    if (!data) {
        data = std::make_shared<QuestCategoryData>();
        RegisterNode(data.get());
    }
    return data;
}

// Serializes each category separately, because most changes affect only one, and the others may be large.
std::string QuestsDataVariable::SerializeData(const Engine::JsonSerializer& serializer) {
    std::string text = serializer.Write(*_value);  // the members that only a newer version of the game knows
    // Removes the closing brace, so that the categories can be appended to the same object.
    // {"a":1} becomes {"a":1,"categories":{ and an empty {} becomes {"categories":{ without a
    // comma, because only one character is left.
    text.pop_back();
    text += text.size() > 1 ? R"(,"categories":{)" : R"("categories":{)";
    for (const auto& [id, data] : _value->Categories()) {
        // Right before the first category the text ends with the opening brace, so only later ones
        // get a comma.
        if (!text.ends_with('{')) text += ',';
        text.append(serializer.Write(id)) += ':';
        data->AppendTo(text, serializer);
    }
    // Closes the categories, and then the object whose brace was removed above.
    return text += "}}";
}

std::shared_ptr<QuestCategoryData> QuestManager::DataOf(const AQuestCategoryDefinition& category) const {
    // Asks _data again on each call, because the whole save can be replaced. A category that kept
    // the old pointer would change data that is no longer saved, so OnSaveReplaced makes the
    // categories reload.
    return _data->GetValue()->CategoryData(category.SaveID());
}

Engine::Task<> QuestManager::LoadRoutine(Loader::ProgressCallback) {
    // Later loops use the entries without checking them. PopulateDependencies and OnDestroy do
    // check, because they may run without this step.
    std::erase(_categories, nullptr);
    AGame::WhenService<Seasonality::SeasonalityManager>().Then({this, &QuestManager::BeginWithSeasons});
    for (const Badge& badge : _badges) {
        if (badge.Requirement) badge.Requirement->AddFollower({this, &QuestManager::UpdateBadges});
    }
    if (_opening) {
        _opening->AddFollower({this, &QuestManager::RecordUnlockDay});
        // Covers a requirement that was already met before the follower was added.
        RecordUnlockDay();
    }
    _data->Replaced.AddListener({this, &QuestManager::OnSaveReplaced});
    UpdateBadges();
    co_return;
}

// Starts the quest categories when the seasons have loaded, because some quests exist only during a season. This can't be a dependency of the quest
// manager, because modules of seasons depend on the quest manager.
void QuestManager::BeginWithSeasons(Seasonality::SeasonalityManager& seasons) {
    for (const auto& category : std::vector(_categories)) {
        if (Has(*category)) Begin(*category);  // an earlier category may have removed it
    }
    OnSeasonsRefreshed();  // some categories may have begun before the seasons
    seasons.SeasonsRefreshed.AddListener({this, &QuestManager::OnSeasonsRefreshed});
    seasons.SeasonStateChanged.AddListener({this, &QuestManager::OnSeasonStateChanged});
    AGame::GlobalEventAggregator().Register<Entities::Level::RunEndedEvent>({this, &QuestManager::OnRunEnded});
}

void QuestManager::Begin(AQuestCategoryDefinition& category) {
    QuestCategoryInstance& instance = category.RunningCategory();
    // Several paths lead here: the start of the seasons, AddQuestCategory and ResetIfDue. The
    // check keeps a category from beginning twice and from getting a second badge listener.
    if (instance.HasBegun()) return;
    instance.StateUpdated.AddEOFListener({this, &QuestManager::UpdateBadges});
    instance.Begin(*this);
}

void QuestManager::ResetIfDue(AQuestCategoryDefinition& category) {
    if (!Has(category)) return;
    // A reset may be requested before the seasons have started the category, so it begins here if
    // necessary.
    Begin(category);
    category.RunningCategory().ResetIfDue();
}

void QuestManager::OnSeasonsRefreshed() {
    for (const auto& category : std::vector(_categories)) category->RunningCategory().OnNextResetChanged();
}

// Waits until the end of the frame, so that other listeners can unlock quests first.
void QuestManager::OnSeasonStateChanged(Seasonality::SeasonInstance&, Seasonality::SeasonState) {
    AGame::AddEOFCallback({this, &QuestManager::AddUnlockedQuests});
}
void QuestManager::OnRunEnded(const Entities::Level::RunEndedEvent&) { AGame::AddEOFCallback({this, &QuestManager::AddUnlockedQuests}); }

void QuestManager::AddUnlockedQuests() {
    for (const auto& category : std::vector(_categories)) category->RunningCategory().AddUnlockedQuests();
}

void QuestManager::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    ALoadableServiceManager::PopulateDependencies(dependencies);
    for (const auto& category : _categories) {
        if (category) category->PopulateDependencies(dependencies);
    }
}

void QuestManager::OnDestroy() {
    _badges.clear();  // first, because ending a category updates the badges
    // Empties the list before the first category ends, so that calls back into the manager no
    // longer find active categories.
    for (const auto& category : std::exchange(_categories, {})) {
        if (category) category->RunningCategory().End();
    }
    ALoadableServiceManager::OnDestroy();
}

// Reads the saved day first, because _opening may depend on services that have not loaded yet.
bool QuestManager::AreQuestsUnlocked() const {
    // A recorded day keeps quests unlocked even if the condition stops being met. With -1 the
    // condition decides; with 0 or 5 it isn't evaluated.
    return (_dayOfOpening && _dayOfOpening->GetValue() >= 0) || Conditions::ConditionExtensions::TryEvaluate(_opening);
}

void QuestManager::RecordUnlockDay() {
    // Records only the first day. Once the value is 0 or more, later changes of the requirement
    // leave it alone.
    if (!_dayOfOpening || _dayOfOpening->GetValue() >= 0 || !_opening || !_opening->Evaluate()) return;
    _dayOfOpening->SetValue(Timer::UniqueLoginDaysHandler::LoginDaysCounter(), Saving::DirtyFlag::OnEndOfFrame);
}

void QuestManager::OnSaveReplaced() {
    for (const auto& category : std::vector(_categories)) category->RunningCategory().ReloadData();
}

void QuestManager::AddQuestCategory(AQuestCategoryDefinition& category) {
    if (Has(category)) return;
    // Added before it begins, so that Has already finds it if the category calls ResetIfDue
    // meanwhile.
    _categories.push_back(&category);
    Begin(category);
}

void QuestManager::EndQuestCategory(AQuestCategoryDefinition& category, const Seasonality::SeasonMoney& money) {
    std::erase(_categories, &category);
    // Without the listener, no update follows from the category itself, so UpdateBadges is called
    // once at the end.
    category.RunningCategory().StateUpdated.RemoveEOFListener({this, &QuestManager::UpdateBadges});
    // The return value is the last chance to get the unclaimed rewards, because the progress is
    // gone afterwards.
    Rewards::Reward unclaimed = category.RunningCategory().DeleteProgress(*this);
    category.RunningCategory().SendByLetter(Seasonality::PocketSeasonMoney(unclaimed, money));
    UpdateBadges();
}

void QuestManager::ResetQuests() {
    for (const auto& category : std::vector(_categories)) category->RunningCategory().ResetQuests();
}
void QuestManager::ClearQuests() {
    for (const auto& category : std::vector(_categories)) category->RunningCategory().ClearQuests();
}
void QuestManager::ClearArchive() {
    for (const auto& category : std::vector(_categories)) category->RunningCategory().ClearArchive();
}

void QuestManager::UpdateBadges() {
    for (const Badge& badge : _badges) {
        if (!badge.Category || !badge.Holder) continue;
        // A quest that is both new and claimable counts once. If a badge counts both, one such
        // quest, one that is only claimable and one that is neither give 2.
        auto counts = [&](const Quest& quest) { return (badge.CountsClaimable && quest->IsClaimable()) || (badge.CountsNew && quest->IsNew()); };
        // Checks the category first, so that the quests of one that isn't initialized are never
        // counted. The badge then shows 0 instead of keeping its old number.
        bool isOn = badge.Category->RunningCategory().IsInitialized() && Conditions::ConditionExtensions::TryEvaluate(badge.Requirement);
        badge.Holder->SetOwnNotificationsCount(isOn ? static_cast<int>(std::ranges::count_if(badge.Category->RunningCategory().ShownQuests(), counts))
                                                    : 0);
    }
}

// The categories are read but not written as a member, because SerializeData appends them under
// the same key.
void QuestsSave::Describe(Engine::TypeBuilder<QuestsSave>& type) {
    type.Read("categories", &QuestsSave::ReadCategories);  // written by QuestsDataVariable
}
void QuestManager::Badge::Describe(Engine::TypeBuilder<Badge>& type) {
    type.Field<&Badge::Category>().Needed();
    type.Field("badge", &Badge::Holder).Needed();
    type.Fields<&Badge::CountsNew, &Badge::CountsClaimable, &Badge::Requirement>();
}
void QuestManager::Describe(Engine::TypeBuilder<QuestManager>& type) {
    using Self = QuestManager;
    type.Base<ABaseServiceManager>();
    type.Fields<&Self::_categories, &Self::_badges>();
    // Needed, because loading and DataOf use it unchecked. The opening condition and its day are
    // optional, and each use allows for their absence.
    type.Field<&Self::_data>().Needed();
    type.Fields<&Self::_opening, &Self::_dayOfOpening>();
}
static const Engine::Described<QuestsDataVariable> variable;

}  // namespace Orvo::QuestSystem
