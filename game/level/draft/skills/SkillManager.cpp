/*
 * Holds the skills taken in a run, supplies their bonuses as modifiers and prepares the cards
 * offered next. A skill enters through AddSkill when it is taken or through Restore in bulk; both
 * append it to the current skills, initialize it with a new ID and then dispatch the change
 * events. Card offers go through a SkillGenerationContext built from the current skills, recent
 * cards and forced requests, which the generation strategy turns into cards. Taking an upgrade
 * card can complete tiers of its tower, which queues forced requests for later offers. LoadRoutine
 * must run first, since it clears the state and connects the manager to modifiers and tower
 * events.
 */
#include "game/level/draft/skills/SkillManager.h"

#include "engine/math/Random.h"
#include "engine/types/Type.h"
#include "framework/core/events/Announce.h"
#include "framework/core/events/EventAggregator.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/Log.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "framework/stats/modifiers/ModifierManager.h"
#include "framework/ui/window/WindowDefinition.h"
#include "game/level/draft/skills/SkillConfig.h"
#include "game/level/draft/skills/SkillKinds.h"
#include "game/level/fight/flow/EnemySpawnerController.h"
#include "game/level/fight/pace/PowerMonitors.h"
#include "game/level/fight/run/CurrentLevel.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/towers/ATowerDefinition.h"
#include "game/level/fight/towers/TowerController.h"
#include "game/level/fight/towers/grid/GridController.h"
#include "game/level/fight/units/EnemyDefinition.h"
#include "game/level/fight/units/GameplayEvents.h"

namespace Entities::Level {

using Orvo::Core::AGame;
using Orvo::Core::Log;
using Orvo::Modifiers::ModifierManager;

// Puts the manager back to the state before a run. The counter for instance IDs isn't reset, so
// skills of the next run don't repeat the IDs of earlier ones.
void SkillManager::ResetState() {
    _choices.Reset();
    _skillChoiceIndex = -1;
    _forcedSkillRequests.clear();
    _recentlyGeneratedSkills.clear();
    _additionalGenerationModifiers.clear();

    // Every skill is terminated while it is still in the list, and the list is cleared afterwards.
    // Terminate therefore must not add or remove current skills, as that would invalidate this
    // loop.
    for (const auto& skill : _currentSkills) skill->Terminate();
    _currentSkills.clear();
    _haveBonusesEnded = false;
    // Dispatched last, so that listeners that query the manager already see an empty list and
    // active bonuses.
    _currentSkillsChanged.Dispatch();
    _modifiersUpdated.Dispatch(*this);
}

// Switches off the bonuses but keeps the skills. From here on GetCurrentModifiers returns an empty
// list, until ResetState clears the flag.
void SkillManager::EndBonuses() {
    _haveBonusesEnded = true;
    _modifiersUpdated.Dispatch(*this);
}

void SkillManager::AddSkill(const std::shared_ptr<ASkillInstance>& skill, bool announceChoice) {
    // Compares pointers, so only the same instance is refused. A second instance of the same skill
    // is accepted and gets its own ID.
    if (std::ranges::find(_currentSkills, skill) != _currentSkills.end()) {
        return Debug::LogError(fmt::format("Skill instance already added ({})", Engine::Type::NameOf(*skill)), this);
    }
    // This copy keeps the instance alive to the end of the method, even if a listener clears the
    // list that the parameter refers to.
    std::shared_ptr<ASkillInstance> added = skill;
    // The skill joins the list before Initialize, so that a rule that asks for the bonuses of all
    // current skills while it starts also finds this one.
    _currentSkills.push_back(added);
    added->Initialize(_nextSkillInstanceID++);
    added->OnAdded();
    // Without the announcement the skill is still fully added and the change events below still
    // fire; just the power monitor and the global event are left out.
    if (announceChoice) {
        bool isNewTower = added->Definition() && added->Definition()->Type() == SkillDefinitionType::SpawnNewTower;
        RuntimePlayerPowerMonitor::NotifySkillSelected(added->RarityNumber(), isNewTower);
        Orvo::Core::Announce("A card was taken", GameplayEvents::SkillChoiceSelectedEvent{.SkillInstance = added});
    }
    // The run receives the new list before the events below, so a listener that reads it from the
    // run sees the added skill.
    if (RunInstance* run = CurrentLevel::Run()) run->SetCurrentSkills(_currentSkills);
    RequestMasterworksOf(added);
    _currentSkillsChanged.Dispatch();
    _skillAdded.Dispatch(*added);
    _modifiersUpdated.Dispatch(*this);
}

// Requests the skills that are unlocked by component, a skill that the player has just taken. They are then among the next offered cards.
void SkillManager::RequestMasterworksOf(const std::shared_ptr<ASkillInstance>& component) {
    for (const SkillTierUnlockInfo& unlock : GetSkillTierUnlocks({component})) {
        ForcedSkillInstanceRequest masterwork;
        masterwork.SkillInstance = unlock.SkillDefinition->TryGenerateSkillInstance(unlock.TowerDefinition);
        // RequestSkill stores a copy, so the local request can go out of scope.
        RequestSkill(masterwork);
    }
}

// Adds the skills one after the other, because a rule may ask for the bonuses of all current skills, and their IDs depend on Initialize.
void SkillManager::Restore(const Skills& skills, int skillChoiceIndex) {
    // Loops over a copy, so the caller's list may change while the skills are initialized. Unlike
    // AddSkill, this doesn't call OnAdded, announce a choice or request unlocked skills, because
    // the skills aren't newly taken.
    for (const auto& skill : Skills(skills)) {
        _currentSkills.push_back(skill);
        skill->Initialize(_nextSkillInstanceID++);
    }
    _skillChoiceIndex = skillChoiceIndex;
    _currentSkillsChanged.Dispatch();
    _modifiersUpdated.Dispatch(*this);
}

// Returns the first compatible skill in the order taken, or null. The given skill decides what is
// compatible; an upgrade card, for example, also requires the same tower.
std::shared_ptr<ASkillInstance> SkillManager::TryGetCurrentSkill(const ASkillInstance& skill) const {
    auto found = std::ranges::find_if(_currentSkills, [&](const auto& current) { return skill.IsCompatible(*current); });
    return found == _currentSkills.end() ? nullptr : *found;
}

// Returns the bonuses of all skills. Sets this manager as the provider of each bonus, so that the bonuses can be found and removed when the run ends.
Orvo::Modifiers::ModifierList SkillManager::GetCurrentModifiers() {
    Orvo::Modifiers::ModifierList modifiers;
    if (_haveBonusesEnded) return modifiers;
    for (const auto& skill : _currentSkills) {
        for (const auto& bonus : skill->GetModifiers()) {
            // A bonus that already has a provider keeps it. Otherwise its ID and constraint are
            // passed back unchanged and only the provider is new.
            if (!bonus->Provider()) bonus->Initialize(bonus->ID(), bonus->Constraint(), this);
            modifiers.push_back(bonus);
        }
    }
    return modifiers;
}

// Finds the tiers that the new skills complete by comparing each tower's skills before and after.
// The result is the same whether or not the new skills are already in the current list.
std::vector<SkillManager::SkillTierUnlockInfo> SkillManager::GetSkillTierUnlocks(const Skills& newlySelectedSkills) const {
    std::vector<ATowerDefinition*> towers;
    for (const auto& skill : newlySelectedSkills) {
        bool isUpgrade = skill->Definition() && skill->Definition()->Type() == SkillDefinitionType::UpgradeTower;
        // Each tower is listed once, even if several new cards upgrade it; otherwise its unlocks
        // would be reported twice.
        if (isUpgrade && skill->Tower() && !Engine::Holds(towers, skill->Tower())) towers.push_back(skill->Tower());
    }
    std::vector<SkillTierUnlockInfo> unlocks;
    for (ATowerDefinition* tower : towers) {
        Skills added = tower->GetTowerSkills(newlySelectedSkills);
        Skills skillsBefore = tower->GetTowerSkills(_currentSkills);
        // AddSkill has already put the new skill into the current list, so it is taken out here to
        // get the true state before the choice.
        std::erase_if(skillsBefore, [&](const auto& skill) { return std::ranges::find(added, skill) != added.end(); });
        Skills skillsAfter = skillsBefore;
        skillsAfter.insert(skillsAfter.end(), added.begin(), added.end());
        // A single card can complete several tiers in a row. Tiers that were complete before are skipped.
        for (int i = tower->GetActiveSkillTierIndex(skillsBefore);; ++i) {
            auto tier = tower->GetSkillTierForLevel(i);
            bool hasNewSkill =
                tier && tier->EpicSkill() && std::ranges::any_of(added, [&](const auto& skill) { return tier->IsComponent(skill->Definition()); });
            // Stops at the first tier that has no new component or is still incomplete. If the
            // loop starts at tier 1 and a card that is part of tiers 1 and 2 completes both, both
            // are reported and the check of tier 3 ends the loop. A missing tier also ends it.
            if (!hasNewSkill || !tier->IsUnlockedBySkills(skillsAfter)) break;
            if (!tier->IsUnlockedBySkills(skillsBefore)) unlocks.push_back({tier->EpicSkill(), tower});
        }
    }
    return unlocks;
}

// The caller chooses which requests and recent cards are used. Real offers pass the manager's own
// lists, while FindCardForSale and CanOffer pass local ones, so that a trial leaves the manager's
// lists untouched.
SkillGenerationContext SkillManager::PrepareOffer(int count, const SkillGenerationParams& params, Requests& requests, Skills& recentSkills) const {
    return {.CountToGenerate = count,
            .SkillChoiceRoundIndex = _skillChoiceIndex,
            .Params = params,
            .CurrentSkills = _currentSkills,
            .RecentlyGeneratedSkills = recentSkills,
            .RecentlyGeneratedSkillsCapacity = _recentlyGeneratedSkillsCapacity,
            .DefaultRarityWeightTable = _defaultRarityWeightTable.Get(),
            .AdditionalModifiers = _additionalGenerationModifiers,
            .Requests = requests};
}

SkillManager::Skills SkillManager::GenerateChoiceBundle(int count, const SkillGenerationParams& params,
                                                        const std::shared_ptr<ASkillInstance>& promised) {
    if (!_skillGenerationStrategy) return {};
    SkillGenerationContext context = PrepareOffer(count, params, _forcedSkillRequests, _recentlyGeneratedSkills);
    // A promised card that is invalid or can't be offered under these parameters is dropped
    // without an error, and the offer is generated without it.
    if (promised && promised->IsValid() && CanOffer(promised, params)) context.Promised = promised;
    return _skillGenerationStrategy->GenerateSkills(context);
}

SkillManager::Skills SkillManager::RestoreCards(Skills cards, const SkillGenerationParams& params) {
    // The number of removed cards becomes the number to generate. Of three cards with one invalid,
    // two are kept and one is requested.
    auto removedCount = std::erase_if(cards, [](const auto& card) { return !card || !card->IsValid(); });
    SkillGenerationContext context = PrepareOffer(static_cast<int>(removedCount), params, _forcedSkillRequests, _recentlyGeneratedSkills);
    // The kept cards enter the context before generation, so the strategy can take them into
    // account. If nothing was removed, they are returned without calling the strategy.
    for (const auto& card : cards) context.AddResult(card);
    return removedCount > 0 && _skillGenerationStrategy ? _skillGenerationStrategy->GenerateSkills(context) : context.Results;
}

std::shared_ptr<ASkillInstance> SkillManager::FindCardForSale(SkillChoiceType type) {
    if (!_skillGenerationStrategy) return nullptr;
    Requests noRequests;
    // A copy, so that looking for a card to sell doesn't change which cards count as recently
    // offered. The empty request list likewise keeps forced requests for the real choices.
    Skills recentSkills = _recentlyGeneratedSkills;
    SkillGenerationContext context = PrepareOffer(1, GetSkillGenerationParams(type), noRequests, recentSkills);
    Skills cards = _skillGenerationStrategy->GenerateSkills(context);
    return cards.empty() ? nullptr : cards.front();
}

bool SkillManager::CanOffer(const std::shared_ptr<ASkillInstance>& skill, const SkillGenerationParams& params) const {
    Requests noRequests;
    Skills noRecentSkills;  // empty, because some cards are refused if they were offered recently
    ForcedSkillInstanceRequest request;
    request.SkillInstance = skill;
    // Wraps the skill in a forced request and lets the request's own checks decide, for column 0.
    // Null means that it can't be offered.
    return request.TryGetSkillInstance(PrepareOffer(1, params, noRequests, noRecentSkills), 0) != nullptr;
}

// True if the skill was taken or recently offered for this tower. Rarity isn't compared, so a card
// of another rarity counts too.
bool SkillManager::IsKnown(const ASkillDefinition* skill, const ATowerDefinition* tower) const {
    auto isSameSkill = [&](const auto& candidate) { return candidate->Definition() == skill && candidate->Tower() == tower; };
    return std::ranges::any_of(_currentSkills, isSameSkill) || std::ranges::any_of(_recentlyGeneratedSkills, isSameSkill);
}

void SkillManager::RequestSkill(const AForcedSkillRequest& request) { _forcedSkillRequests.push_back(request.GetCopy()); }

void SkillManager::AddSkillGenerationModifier(std::shared_ptr<ISkillGenerationModifier> modifier) {
    _additionalGenerationModifiers.push_back(std::move(modifier));
}

// Matches by pointer and removes one entry, so a modifier that was added twice must be removed
// twice. An unknown modifier is ignored.
void SkillManager::RemoveSkillGenerationModifier(const std::shared_ptr<ISkillGenerationModifier>& modifier) {
    auto found = std::ranges::find(_additionalGenerationModifiers, modifier);
    if (found != _additionalGenerationModifiers.end()) _additionalGenerationModifiers.erase(found);
}

void RequestForcedSkillChoiceTutorialAction::Execute() {
    if (!ForcedSkillRequest) return;
    if (!ForcedSkillRequest->IsValid()) {
        return Debug::LogError(Log::I("RequestForcedSkillChoiceTutorialAction") + "Invalid forced skill request: " + ForcedSkillRequest->ToString());
    }
    if (auto* skills = AGame::Service<SkillManager>()) skills->RequestSkill(*ForcedSkillRequest);
}

bool SkillManager::IsChallenge() {
    RunInstance* run = CurrentLevel::Run();
    return run && run->LevelContext().IsChallenge();
}

// The choice types for which a challenge replaces the generation parameters. Other types use their
// normal parameters even in a challenge.
static bool IsUsualChoice(SkillChoiceType type) { return type == SkillChoiceType::DefaultOnLevelUp || type == SkillChoiceType::BattleStart; }

const SkillGenerationParams& SkillManager::GetSkillGenerationParams(SkillChoiceType type) const {
    bool isOfChallenge = IsUsualChoice(type) && IsChallenge();
    return isOfChallenge ? _config->ChallengeDefaultSkillGenerationParams : _config->GetSkillGenerationParams(type);
}

const SkillGenerationParams& SkillManager::GetRerollSkillGenerationParams(SkillChoiceType type) const {
    bool isOfChallenge = IsUsualChoice(type) && IsChallenge();
    return isOfChallenge ? _config->ChallengeRerollSkillGenerationParams : _config->GetRerollSkillGenerationParams(type);
}

Orvo::View::WindowDefinition* SkillManager::GetSkillChoiceWindowDefinition(const SkillChoiceWindowContext& context) const {
    switch (context.SkillChoiceType) {
        case SkillChoiceType::DefaultOnLevelUp:
        case SkillChoiceType::BattleStart:
        case SkillChoiceType::ScheduledTime:
            // The single window is used only if neither count exceeds 1. One round with two
            // choices already needs the multi window.
            return context.RoundCount > 1 || context.ChoicesPerRound > 1 ? _multiSkillChoiceWindow.Get() : _skillChoiceWindow.Get();
        case SkillChoiceType::EliteClaimAll:
        case SkillChoiceType::EliteReveal: return _eliteSkillChoiceWindow.Get();
    }
    Debug::LogError(
        fmt::format("{}Unknown skill choice type: {}. Defaulting to _SkillChoiceWindow", Log::I(this), Engine::EnumText(context.SkillChoiceType)),
        this);
    return _skillChoiceWindow.Get();
}

void SkillManager::CollectRunWindowDefinitions(const RunInstance& run, std::optional<SkillChoiceType> onSale,
                                               std::vector<Orvo::View::WindowDefinition*>& into) const {
    auto add = [&](Orvo::View::WindowDefinition* window) {
        // Skips null and windows already in the list, including those the caller put there before.
        if (window && !Engine::Holds(into, window)) into.push_back(window);
    };
    for (const LevelSkillChoiceEntry& entry : run.LevelContext().SkillChoices().Entries())
        add(GetSkillChoiceWindowDefinition(entry.BuildWindowContext()));

    if (onSale) add(GetSkillChoiceWindowDefinition({.SkillChoiceType = *onSale}));
    if (EnemySpawnerController* spawner = CurrentLevel::Get<EnemySpawnerController>()) {
        // The elite window is added only if an enemy that can spawn in this run drops an elite
        // choice.
        if (std::ranges::any_of(spawner->GetSpawnableEnemyDefinitions(run), &EnemyDefinition::DropsEliteSkillChoice))
            add(_eliteSkillChoiceWindow.Get());
    }
}

const std::vector<EliteRevealRule>& SkillManager::GetEliteRevealSettings() const {
    return _config->GetEliteRevealSettingsForRun(CurrentLevel::Run());
}

bool SkillManager::IsEliteRevealFree(int revealIndex, bool previousRevealWasFree) const {
    const std::vector<EliteRevealRule>& rules = GetEliteRevealSettings();
    if (revealIndex >= std::ssize(rules)) return false;
    const auto& count = _config->EliteSkillChoiceRevealsCountVariable;
    float chance = rules[revealIndex].GetCurrentChanceForFreeReveal(count ? count->GetValue() : 0, previousRevealWasFree);
    // The first test makes a chance of 0 never free, even if the random value is exactly 0. With a
    // chance of 0.25, values up to and including 0.25 are free.
    return chance > 0 && chance >= Engine::Random::Value();
}

// Every reveal before the last rule is allowed; the last needs to be free or to force an ad. With
// three rules, indexes 0 and 1 return true, index 2 depends on those conditions and index 3
// returns false.
bool SkillManager::CanRevealNextSkill(int revealIndex, bool previousRevealWasFree, bool shouldNextBeFree) const {
    const std::vector<EliteRevealRule>& rules = GetEliteRevealSettings();
    if (revealIndex >= std::ssize(rules)) return false;
    if (revealIndex != std::ssize(rules) - 1 || shouldNextBeFree) return true;
    return rules[revealIndex].ForcesAdAfterFreeReveal(previousRevealWasFree);
}

// The stored count feeds the chance in IsEliteRevealFree, so calling this affects whether later
// reveals are free.
void SkillManager::RecordEliteReveal() {
    const auto& count = _config->EliteSkillChoiceRevealsCountVariable;
    if (count) count->SetValue(count->GetValue() + 1, Orvo::Saving::DirtyFlag::OnEndOfFrame);
}

bool SkillManager::OffersCompletedTiers() const { return _config && _config->OfferCompletedTierComponents; }

bool SkillManager::IsLowOnRerolls(const Orvo::Currencies::CurrencyAmount& nextPrice) const {
    auto* currencies = AGame::Service<Orvo::Currencies::ICurrencyManager>();
    // Either shortage is enough: the balance is below the configured threshold or doesn't cover
    // the next price. Without a currency manager the result is false.
    return currencies &&
           (!currencies->HasEnoughCurrency(_config->EliteSkillChoiceLowOnRerollsThreshold) || !currencies->HasEnoughCurrency(nextPrice));
}

bool SkillManager::ShouldBlockSkillChoiceDuringDeathAnim(const EnemyClassDefinition* enemyClass) const {
    const auto& classes = _config->BlockSkillChoiceDuringDeathAnimClasses;
    return enemyClass && std::ranges::any_of(classes, [&](const auto& accepted) { return accepted == enemyClass; });
}

void SkillManager::RegisterService() {
    ALoadableServiceManager::RegisterService();
    RegisterAs<IDraft>();
}

void SkillManager::UnregisterService() {
    // Undoes the registration in reverse order, so the interface is withdrawn before the base
    // class unregisters the service.
    UnregisterAs<IDraft>();
    ALoadableServiceManager::UnregisterService();
}

Engine::Task<> SkillManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    // Clears the state before the manager becomes a modifier provider, so that no bonuses of an
    // earlier run are supplied.
    ResetState();
    if (auto* modifiers = AGame::Service<ModifierManager>()) modifiers->AddProvider(this);
    AGame::GlobalEventAggregator().Register<TowerPlacedEvent>({this, &SkillManager::OnTowerPlaced});
    co_return;
}

// Applies the owned cards to a new tower, because cards that the player kept from an earlier run exist before their towers.
void SkillManager::OnTowerPlaced(const TowerPlacedEvent& event) {
    bool isNew = event.Source == TowerPlacementSource::Default || event.Source == TowerPlacementSource::InitialSpawn;
    // For towers from other sources the loop gets an empty list. The copy keeps the loop valid if
    // applying a card changes the current skills.
    for (const auto& skill : isNew ? Skills(_currentSkills) : Skills()) {
        auto* upgrade = Engine::As<UpgradeTowerSkillInstance>(skill.get());
        // Applies the card to the placed tower alone, not to others of its kind on the grid.
        if (upgrade && upgrade->Tower() == event.TowerController->Definition()) upgrade->ApplyTo(*event.TowerController->Instance());
    }
}

void SkillManager::Describe(Engine::TypeBuilder<SkillManager>& type) {
    using Self = SkillManager;
    type.Base<ABaseServiceManager>();
    type.Field<&Self::_skillGenerationStrategy>().Needed();
    // Registers just the configured fields. Run state, such as the current skills and forced
    // requests, is left out and is filled by Restore and the other methods.
    type.Fields<&Self::_skillChoiceWindow, &Self::_eliteSkillChoiceWindow, &Self::_multiSkillChoiceWindow, &Self::_skillTierUnlockedPopupWindow,
                &Self::_defaultRarityWeightTable, &Self::_recentlyGeneratedSkillsCapacity, &Self::_config>();
}

void RequestForcedSkillChoiceTutorialAction::Describe(Engine::TypeBuilder<RequestForcedSkillChoiceTutorialAction>& type) {
    type.Field<&RequestForcedSkillChoiceTutorialAction::ForcedSkillRequest>();
}

}  // namespace Entities::Level
