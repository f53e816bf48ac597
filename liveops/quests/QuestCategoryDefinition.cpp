/*
 * Supplies the settings of quest categories to the code that runs them, with defaults where no
 * strategy is set. Each definition receives its running category on construction and owns it. The
 * Describe methods bind the fields to names for assets and remote data, and the static objects at
 * the end register timer names, a check of the strategy and the types.
 */
#include "liveops/quests/QuestCategoryDefinition.h"

#include "engine/content/AssetReview.h"
#include "engine/content/KnownNames.h"
#include "engine/types/Type.h"
#include "liveops/quests/QuestCategoryInstance.h"
#include "liveops/quests/QuestGenerateStrategies.h"

namespace Orvo::QuestSystem {

AQuestCategoryDefinition::AQuestCategoryDefinition(std::unique_ptr<QuestCategoryInstance> runningCategory)
    : _runningCategory(std::move(runningCategory)) {}
// Defined here because the header only declares QuestCategoryInstance, and the unique_ptr needs
// the complete type to delete it.
AQuestCategoryDefinition::~AQuestCategoryDefinition() = default;

const AQuestGenerateStrategy& AQuestCategoryDefinition::GenerateStrategy() const {
    static const AllQuestGenerateStrategy defaultStrategy;
    return _generateStrategy ? *_generateStrategy : static_cast<const AQuestGenerateStrategy&>(defaultStrategy);
}

const AQuestGenerateStrategy* AQuestCategoryDefinition::SwapStrategy() const {
    static const RandomQuestGenerateStrategy defaultStrategy;
    // An explicit _allowsSwaps wins over the strategy: false forbids swaps even if a strategy is
    // set, and true without a strategy gives the random default. If it isn't set, swaps need a
    // _swapStrategy.
    if (!_allowsSwaps.value_or(_swapStrategy != nullptr)) return nullptr;
    return _swapStrategy ? _swapStrategy.get() : &defaultStrategy;
}

bool AQuestCategoryDefinition::AddsQuestsAnytime() const { return !_generateStrategy || _generateStrategy->HasChains(); }
bool AQuestCategoryDefinition::GivesOthersOnCompletion() const { return _regenerateOnQuestCompletion || GenerateStrategy().HasChains(); }

void AQuestCategoryDefinition::PopulateDependencies(Loader::ServiceTypes& dependencies) const {
    for (const auto& quest : _quests) {
        if (quest) quest->PopulateDependencies(dependencies);
    }
}

// The running category receives *this before the base class is constructed, so its constructor may
// only keep the reference and must not call the definition.
PermanentQuestCategoryDefinition::PermanentQuestCategoryDefinition() : AQuestCategoryDefinition(std::make_unique<PermanentQuestCategory>(*this)) {}
ATimedQuestCategoryDefinition::ATimedQuestCategoryDefinition() : AQuestCategoryDefinition(std::make_unique<TimedQuestCategory>(*this)) {}

std::optional<DateTime> RelativeQuestCategoryDefinition::NextResetAfter(DateTime last) const {
    // The first reset hands out the first quests and raises ResetsCount to 1, so _firstDuration
    // applies to the period after it. With a first duration of 3 days and a duration of 1 day, the
    // second reset follows 3 days after the first, and later ones are 1 day apart.
    return Timer::Period::Since(RunningCategory().ResetsCount() <= 1 && _firstDuration ? TimeSpan(*_firstDuration) : Duration()).EndFor(last);
}

void AQuestCategoryDefinition::GenerateContext::Describe(Engine::TypeBuilder<GenerateContext>& type) { type.Saved("amt", &GenerateContext::Amount); }
void AQuestCategoryDefinition::Describe(Engine::TypeBuilder<AQuestCategoryDefinition>& type) {
    using Self = AQuestCategoryDefinition;
    type.Base<SavedDefinition>();
    type.Fields<&Self::_name, &Self::_unlockRequirement, &Self::_progressionRequirement, &Self::_quests>();
    type.Field("generate", &Self::_generateStrategy);
    type.Field("swap", &Self::_swapStrategy);
    type.Field("clear", &Self::_clearingStrategy);
    type.Fields<&Self::_regenerateOnQuestCompletion, &Self::_removeClaimedQuests>();
    // MoveToArchive subtracts this size from the end of the archive, so a negative one would point
    // past the end.
    type.Field<&Self::_archiveSize>().AtLeast(0);
    type.Field<&Self::_keepSwappedQuests>();
    // Remote configuration
    type.Saved("unlock_req", &Self::_unlockRequirement);
    type.Saved("quests", &Self::_quests).Replace();
    type.Saved("gen_strategy", &Self::_generateStrategy);
    type.Saved("gen_ctx", &Self::_generateContext);
    type.Saved("allow_swap", &Self::_allowsSwaps);
    type.Saved("swap_strategy", &Self::_swapStrategy);
    type.Saved("clearing_strategy", &Self::_clearingStrategy);
    type.Saved("gen_regen_on_quest_completion", &Self::_regenerateOnQuestCompletion);
    type.Saved("remove_completed", &Self::_removeClaimedQuests);
    type.Saved("keep_archived", &Self::_keepSwappedQuests);
}
void ATimedQuestCategoryDefinition::Describe(Engine::TypeBuilder<ATimedQuestCategoryDefinition>& type) {
    type.Base<AQuestCategoryDefinition>();
    type.Fields<&ATimedQuestCategoryDefinition::_duration, &ATimedQuestCategoryDefinition::_allowNoQuests>();
    type.Saved("duration", &ATimedQuestCategoryDefinition::_duration);
}
void PeriodicQuestCategoryDefinition::Describe(Engine::TypeBuilder<PeriodicQuestCategoryDefinition>& type) {
    type.Base<ATimedQuestCategoryDefinition>();
    type.Field<&PeriodicQuestCategoryDefinition::_cyclesStart>();
    type.Saved("start_date", &PeriodicQuestCategoryDefinition::_cyclesStart);
}
void RelativeQuestCategoryDefinition::Describe(Engine::TypeBuilder<RelativeQuestCategoryDefinition>& type) {
    type.Base<ATimedQuestCategoryDefinition>();
    type.Field<&RelativeQuestCategoryDefinition::_firstDuration>();
    // Read through a setter, because the data hold a toggleable field, which ToNullable turns into
    // an optional.
    type.Read("first_duration", &RelativeQuestCategoryDefinition::SetFirstDuration);
}
// Uses the same TimerID that TimedQuestCategory gives its timer, so both names stay equal.
static const Engine::NamesOf<ATimedQuestCategoryDefinition> timers("timer", &ATimedQuestCategoryDefinition::TimerID);
static const Engine::Reviewed<AQuestCategoryDefinition> reviewedCategory([](const AQuestCategoryDefinition& category, Engine::AssetReview& review) {
    category.GenerateStrategy().FindMistakes(category, "generate", review);
});
static const Engine::Described<PermanentQuestCategoryDefinition, QuestCategoryDefinitionsTranslator> described;

}  // namespace Orvo::QuestSystem
