#pragma once

#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/economy/Fwd.h"
#include "game/level/draft/skills/SkillChoiceQueue.h"
#include "game/level/fight/run/ASkillDefinition.h"
#include "game/level/fight/run/IDraft.h"

namespace Entities::Level {

class AForcedSkillRequest;
class ASkillGenerationStrategy;
class EnemyClassDefinition;
class ISkillGenerationModifier;
class ModBehaviourManager;
class RunInstance;
class SkillConfig;
class SkillGenerationParams;
struct SkillGenerationContext;
struct TowerPlacedEvent;
struct EliteRevealRule;

// Manages the skills of the run and the choices in which the player gets them.
class SkillManager : public Orvo::Loader::ALoadableServiceManager<SkillManager, Orvo::Modifiers::ModifierManager, ModBehaviourManager,
                                                                  Orvo::Currencies::ICurrencyManager>,
                     public IDraft,
                     public Orvo::Modifiers::IModifierProvider {
public:
    static void Describe(Engine::TypeBuilder<SkillManager>& type);
    using Skills = std::vector<std::shared_ptr<ASkillInstance>>;

    // Prepares a new run: removes all skills and cancels the choices of the old run.
    void ResetState();
    const Skills& CurrentSkills() const { return _currentSkills; }
    void AddSkill(const std::shared_ptr<ASkillInstance>& skill, bool announceChoice);
    // Restores the skills of a saved run. Doesn't repeat the actions that skills execute once when they are taken.
    void Restore(const Skills& skills, int skillChoiceIndex);
    // Removes the bonuses of all skills until the next run, but keeps the skills. Called when a run ends, because windows that the player opens from
    // the results would otherwise show the towers with the bonuses of the finished run.
    void EndBonuses();
    std::shared_ptr<ASkillInstance> TryGetCurrentSkill(const ASkillInstance& skill) const;
    Engine::Signal<>& CurrentSkillsChanged() { return _currentSkillsChanged; }
    Engine::Signal<ASkillInstance&>& SkillAddedSignal() { return _skillAdded; }

    // Opens the window as soon as all windows are closed, the cards of the previous choice have flown to their towers, and no other code blocks skill
    // choices. Stops the time, but doesn't suspend the battle.
    void OpenSkillChoiceWindow(const SkillChoiceWindowContext& context, std::string source, bool delay) {
        _choices.Open(_choices.Promise(context, std::move(source)), delay);
    }
    SkillChoiceQueue& Choices() { return _choices; }
    bool IsSkillChoiceInProgress() const { return _choices.IsInProgress(); }
    bool IsSkillChoiceBlocked() const { return _choices.IsBlocked(); }
    bool IsSkillChoicePending() const { return _choices.IsPending(); }
    bool IsChoosing() const override { return IsSkillChoicePending() || IsSkillChoiceInProgress(); }
    Engine::Signal<>& SkillChoiceInProgressChangedSignal() { return _choices.InProgressChanged; }
    using Hold = SkillChoiceQueue::Hold;
    Hold BlockSkillChoice() { return _choices.Block(); }
    Hold PrepareSkillChoice() { return _choices.Prepare(); }
    bool ShouldBlockSkillChoiceDuringDeathAnim(const EnemyClassDefinition* enemyClass) const;

    // Draws count cards for a choice. The result includes the card promised, if the player can still take it.
    Skills GenerateChoiceBundle(int count, const SkillGenerationParams& params, const std::shared_ptr<ASkillInstance>& promised = nullptr);
    // Returns the cards of a choice during which the game was closed. Replaces those that this version of the game doesn't know.
    Skills RestoreCards(Skills cards, const SkillGenerationParams& params);
    // Returns a card that a choice of this type can promise to the player. Showing it doesn't count as an offer.
    std::shared_ptr<ASkillInstance> FindCardForSale(SkillChoiceType type);
    // Returns whether the player can still take the card, however recently it was offered.
    bool CanOffer(const std::shared_ptr<ASkillInstance>& skill, const SkillGenerationParams& params) const;
    // Returns whether the player has this skill, or has recently seen it among the cards.
    bool IsKnown(const ASkillDefinition* skill, const ATowerDefinition* tower) const;
    // Stores a copy of the request.
    void RequestSkill(const AForcedSkillRequest& request);
    const std::vector<std::shared_ptr<AForcedSkillRequest>>& RequestedSkills() const { return _forcedSkillRequests; }
    void AddSkillGenerationModifier(std::shared_ptr<ISkillGenerationModifier> modifier);
    void RemoveSkillGenerationModifier(const std::shared_ptr<ISkillGenerationModifier>& modifier);
    // Index of the latest round of cards that was dealt in this run. It is -1 before the first round, and 0 from then until the second round.
    int SkillChoiceIndex() const { return _skillChoiceIndex; }
    void IncrementSkillChoiceIndex() { ++_skillChoiceIndex; }

    SkillConfig* Config() const { return _config.Get(); }
    bool OffersCompletedTiers() const override;
    static bool IsChallenge();
    const SkillGenerationParams& GetSkillGenerationParams(SkillChoiceType type) const;
    const SkillGenerationParams& GetRerollSkillGenerationParams(SkillChoiceType type) const;
    Orvo::View::WindowDefinition* GetSkillChoiceWindowDefinition(const SkillChoiceWindowContext& context) const;
    Orvo::View::WindowDefinition* SkillTierUnlockedPopupWindow() const { return _skillTierUnlockedPopupWindow.Get(); }
    // Appends all windows that the run can open, so that they can be preloaded. onSale is the type of choice that a button may sell in this run.
    void CollectRunWindowDefinitions(const RunInstance& run, std::optional<SkillChoiceType> onSale,
                                     std::vector<Orvo::View::WindowDefinition*>& into) const;

    // Returns the rules for the reward of an elite enemy, one rule for each card. The player reveals these cards one by one, and some reveals are
    // free by chance. The last card usually can't be revealed unless it is free.
    const std::vector<EliteRevealRule>& GetEliteRevealSettings() const;
    bool IsEliteRevealFree(int revealIndex, bool previousRevealWasFree) const;
    bool CanRevealNextSkill(int revealIndex, bool previousRevealWasFree, bool shouldNextBeFree) const;
    void RecordEliteReveal();
    bool IsLowOnRerolls(const Orvo::Currencies::CurrencyAmount& nextPrice) const;

    // A skill tier of a tower that this choice has completed.
    struct SkillTierUnlockInfo {
        ASkillDefinition* SkillDefinition;
        ATowerDefinition* TowerDefinition;
    };
    std::vector<SkillTierUnlockInfo> GetSkillTierUnlocks(const Skills& newlySelectedSkills) const;

    Orvo::Modifiers::ModifierList GetCurrentModifiers() override;
    Engine::Signal<Orvo::Modifiers::IModifierProvider&>& ModifiersUpdatedSignal() override { return _modifiersUpdated; }

protected:
    Engine::Task<> LoadRoutine(Orvo::Loader::ProgressCallback progressCallback) override;
    void RegisterService() override;
    void UnregisterService() override;

private:
    using Requests = std::vector<std::shared_ptr<AForcedSkillRequest>>;
    void RequestMasterworksOf(const std::shared_ptr<ASkillInstance>& component);
    SkillGenerationContext PrepareOffer(int count, const SkillGenerationParams& params, Requests& requests, Skills& recentSkills) const;
    void OnTowerPlaced(const TowerPlacedEvent& event);

    Engine::Ref<Orvo::View::WindowDefinition> _skillChoiceWindow;
    Engine::Ref<Orvo::View::WindowDefinition> _eliteSkillChoiceWindow;
    Engine::Ref<Orvo::View::WindowDefinition> _multiSkillChoiceWindow;
    Engine::Ref<Orvo::View::WindowDefinition> _skillTierUnlockedPopupWindow;
    Engine::Ref<ASkillGenerationStrategy> _skillGenerationStrategy;
    Engine::Ref<Orvo::Rewards::RarityWeightTable> _defaultRarityWeightTable;
    Engine::Ref<SkillConfig> _config;
    int _recentlyGeneratedSkillsCapacity = 9;

    Skills _currentSkills;
    bool _haveBonusesEnded = false;
    Skills _recentlyGeneratedSkills;
    std::vector<std::shared_ptr<AForcedSkillRequest>> _forcedSkillRequests;
    std::vector<std::shared_ptr<ISkillGenerationModifier>> _additionalGenerationModifiers;
    SkillChoiceQueue _choices{*this};
    int _nextSkillInstanceID = 0;
    int _skillChoiceIndex = -1;
    Orvo::Utils::SafeSignal<> _currentSkillsChanged;
    Orvo::Utils::SafeSignal<ASkillInstance&> _skillAdded;
    Engine::Signal<Orvo::Modifiers::IModifierProvider&> _modifiersUpdated;
};

}  // namespace Entities::Level
