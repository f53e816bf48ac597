#pragma once

#include "engine/objects/DataSheet.h"
#include "framework/ui/tutorials/TutorialParts.h"
#include "game/level/fight/run/ASkillDefinition.h"

namespace Entities::Level {

class AForcedSkillRequest;
using ForcedSkillRequests = std::vector<std::shared_ptr<AForcedSkillRequest>>;

// Changes which cards are offered. Belongs to the level or to one type of choice.
class ISkillGenerationModifier {
public:
    virtual ~ISkillGenerationModifier() = default;
    virtual float ModifyWeight(const ASkillDefinition& skill, const SkillGenerationContext& context, int columnIndex, float weight) const = 0;
    // Returns whether the skill can be offered for the tower.
    virtual bool AllowsTower(const ASkillDefinition&, const ATowerDefinition&, const SkillGenerationContext&) const { return true; }
    // Returns the weights of the rarities for a card of the offer. Returns null if this modifier doesn't replace the usual weights.
    virtual const Orvo::Rewards::RarityWeightTable* GetRarityWeightTable(const SkillGenerationContext& context, int columnIndex) const = 0;
};
using SkillGenerationModifiers = std::vector<std::shared_ptr<ISkillGenerationModifier>>;

// Changes for which towers cards are offered.
class ITowerWeightModifier {
public:
    virtual ~ITowerWeightModifier() = default;
    virtual float ModifyTowerWeight(const ASkillDefinition& skill, const ATowerDefinition& tower, float weight) const = 0;
};

class SkillGenerationParams {
public:
    static void Describe(Engine::TypeBuilder<SkillGenerationParams>& type);
    SkillGenerationModifiers GenerationModifiers;
};

// The inputs of one offer, and the cards drawn so far.
struct SkillGenerationContext {
    int CountToGenerate = 0;
    int SkillChoiceRoundIndex = 0;  // the current round of cards, counted from 0 in each run
    const SkillGenerationParams& Params;
    const SkillInstances& CurrentSkills;
    // Kept between offers, so that recently offered skills become less likely.
    SkillInstances& RecentlyGeneratedSkills;
    int RecentlyGeneratedSkillsCapacity = 0;
    const Orvo::Rewards::RarityWeightTable* DefaultRarityWeightTable = nullptr;
    const SkillGenerationModifiers& AdditionalModifiers;
    ForcedSkillRequests& Requests;
    std::shared_ptr<ASkillInstance> Promised;  // a card that was promised to the player; gets the first place

    SkillInstances Results;
    std::unordered_map<const Orvo::Rewards::RarityDefinition*, float> RarityChanceOverrides;

    void AddResult(const std::shared_ptr<ASkillInstance>& skill);
    // Returns the weight of a rarity in the draw: the value in RarityChanceOverrides if there is one, otherwise the value in the table for this
    // column. A column is the place of a card in the draft, counted from 0.
    float GetRarityWeight(const Orvo::Rewards::RarityDefinition& rarity, int columnIndex) const;
    const Orvo::Rewards::RarityWeightTable* GetRarityWeightTable(int columnIndex) const;
    // Returns the skill's weight after all modifiers have changed it. Returns 0 if any modifier excludes the skill.
    float ApplyWeightModifiers(const ASkillDefinition& skill, int columnIndex, float weight) const;
    float ApplyTowerWeightModifiers(const ASkillDefinition& skill, const ATowerDefinition& tower, float weight) const;
};

// Applies to all choices of a run, or only to the choices FromRound to ToRound, counted from 1.
class ASkillGenerationModifier : public ISkillGenerationModifier {
public:
    static void Describe(Engine::TypeBuilder<ASkillGenerationModifier>& type);
    bool IsActiveForChoice(int skillChoiceIndex) const;
    float ModifyWeight(const ASkillDefinition& skill, const SkillGenerationContext& context, int columnIndex, float weight) const final;
    const Orvo::Rewards::RarityWeightTable* GetRarityWeightTable(const SkillGenerationContext& context, int columnIndex) const final;

    bool RestrictToSkillChoiceRounds = false;  // if true, only has an effect in the rounds from FromRound to ToRound
    int FromRound = 1;                         // first round in which the modifier has an effect, counted from 1
    int ToRound = 0;                           // last round in which the modifier has an effect; no end if below 1

protected:
    virtual float OnModifyWeight(const ASkillDefinition&, float weight) const { return weight; }
    virtual const Orvo::Rewards::RarityWeightTable* OnGetRarityWeightTable(int) const { return nullptr; }
};

enum class SkillFilterMode { AllowOnly = 0, Block = 1 };

class SkillTypeFilterModifier : public ASkillGenerationModifier {
public:
    static void Describe(Engine::TypeBuilder<SkillTypeFilterModifier>& type);
    SkillFilterMode Mode = SkillFilterMode::AllowOnly;  // whether only the types in SkillTypes are offered, or all other types
    std::vector<SkillDefinitionType> SkillTypes;        // the types of cards to which the filter applies

protected:
    float OnModifyWeight(const ASkillDefinition& skill, float weight) const override;
};

// Excludes recently offered cards, so that the player gets new ones for a reroll. A card for a tower is only excluded for the same tower. If too few
// cards are left, all can be offered again.
class NewCardsModifier : public ISkillGenerationModifier {
public:
    static void Describe(Engine::TypeBuilder<NewCardsModifier>& type);
    float ModifyWeight(const ASkillDefinition& skill, const SkillGenerationContext& context, int columnIndex, float weight) const override;
    bool AllowsTower(const ASkillDefinition& skill, const ATowerDefinition& tower, const SkillGenerationContext& context) const override;
    const Orvo::Rewards::RarityWeightTable* GetRarityWeightTable(const SkillGenerationContext&, int) const override { return nullptr; }
};

class ASkillGenerationStrategy : public Engine::DataSheet {
public:
    virtual SkillInstances GenerateSkills(SkillGenerationContext& context) const = 0;
};

// Draws each card from the list for its place in the draft. Requested skills come first.
class RollTableSkillGenerationStrategy : public ASkillGenerationStrategy {
public:
    struct ColumnRecord {
        static void Describe(Engine::TypeBuilder<ColumnRecord>& type);
        std::vector<int> ColumnIndexes;
        std::vector<Engine::Ref<ASkillDefinition>> Skills;
    };
    // Limits the number of skills of a rarity. Owned and offered skills count together.
    struct RarityLimitEntry {
        static void Describe(Engine::TypeBuilder<RarityLimitEntry>& type);
        Engine::Ref<Orvo::Rewards::RarityDefinition> Rarity;
        int MaxInstances = 0;
    };
    static void Describe(Engine::TypeBuilder<RollTableSkillGenerationStrategy>& type);

    SkillInstances GenerateSkills(SkillGenerationContext& context) const override;

    std::vector<ColumnRecord> Records;           // the skills for each card of the draft
    std::vector<RarityLimitEntry> RarityLimits;  // the maximum number of skills of a rarity in a run

private:
    void FillColumns(SkillGenerationContext& context, int count, ForcedSkillRequests& due) const;
    static bool TryServeRequest(SkillGenerationContext& context, int columnIndex, ForcedSkillRequests& due);
    ASkillDefinition* DrawSkill(const SkillGenerationContext& context, int columnIndex) const;
    void LimitRarities(SkillGenerationContext& context) const;
};

// Requests that a skill is offered as soon as possible after ActivationDelay other offers.
class AForcedSkillRequest {
public:
    static void Describe(Engine::TypeBuilder<AForcedSkillRequest>& type);
    virtual ~AForcedSkillRequest() = default;
    // Returns the requested skill. Returns null if the request must wait longer. Throws if no skill is set.
    virtual std::shared_ptr<ASkillInstance> TryGetSkillInstance(const SkillGenerationContext& context, int columnIndex) const = 0;
    virtual std::shared_ptr<AForcedSkillRequest> GetCopy() const = 0;
    virtual bool IsValid() const = 0;
    virtual std::string ToString() const = 0;  // describes the request in the log

    int ActivationDelay = 0;  // number of offers that are made before the skill is requested
};

// Requests a specific card, including its tower and rarity.
class ForcedSkillInstanceRequest : public AForcedSkillRequest {
public:
    static void Describe(Engine::TypeBuilder<ForcedSkillInstanceRequest>& type);
    std::shared_ptr<ASkillInstance> TryGetSkillInstance(const SkillGenerationContext& context, int columnIndex) const override;
    std::shared_ptr<AForcedSkillRequest> GetCopy() const override { return std::make_shared<ForcedSkillInstanceRequest>(*this); }
    bool IsValid() const override { return SkillInstance && SkillInstance->IsValid(); }
    std::string ToString() const override;

    std::shared_ptr<ASkillInstance> SkillInstance;
};

class ForcedSkillDefinitionRequest : public AForcedSkillRequest {
public:
    static void Describe(Engine::TypeBuilder<ForcedSkillDefinitionRequest>& type);
    std::shared_ptr<ASkillInstance> TryGetSkillInstance(const SkillGenerationContext& context, int columnIndex) const override;
    std::shared_ptr<AForcedSkillRequest> GetCopy() const override { return std::make_shared<ForcedSkillDefinitionRequest>(*this); }
    bool IsValid() const override { return SkillDefinition && SkillDefinition->IsValid(); }
    std::string ToString() const override;

    Engine::Ref<ASkillDefinition> SkillDefinition;  // the card that is offered
};

// Requests that the next offer includes the skill of a tutorial.
class RequestForcedSkillChoiceTutorialAction : public Orvo::Tutorials::ATutorialAction {
public:
    static void Describe(Engine::TypeBuilder<RequestForcedSkillChoiceTutorialAction>& type);
    void Execute() override;

    std::shared_ptr<AForcedSkillRequest> ForcedSkillRequest;
};

}  // namespace Entities::Level
