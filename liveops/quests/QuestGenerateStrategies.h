#pragma once

#include "liveops/quests/QuestCategoryInstance.h"

// Which quests of a category the player gets.
namespace Orvo::QuestSystem {

class AQuestGenerateStrategy {
public:
    using Definitions = std::vector<AQuestDefinition*>;
    virtual ~AQuestGenerateStrategy() = default;

    // So many, or as many as designers have set. Nothing has changed yet.
    virtual Definitions Choose(const QuestCategoryInstance& category, std::optional<int> amount = std::nullopt) const = 0;

    // Where quests follow each other, the next one comes as soon as one is completed.
    virtual bool HasChains() const { return false; }
    virtual AQuestDefinition* NextInChain(const AQuestDefinition& quest) const { return nullptr; }
    virtual std::optional<QuestChainPlace> PlaceInChain(const AQuestDefinition& quest) const { return std::nullopt; }
    virtual Quests OneOfEachChain(const Quests& quests) const { return quests; }
};

// All of the category.
class AllQuestGenerateStrategy : public AQuestGenerateStrategy {
public:
    Definitions Choose(const QuestCategoryInstance& category, std::optional<int> amount) const override;
};

// These, whatever the category has.
class SpecificQuestGenerateStrategy : public AQuestGenerateStrategy {
public:
    static void Describe(Engine::TypeBuilder<SpecificQuestGenerateStrategy>& type);
    Definitions Choose(const QuestCategoryInstance& category, std::optional<int> amount) const override;

private:
    std::vector<Engine::Ref<AQuestDefinition>> _quests;
};

// Different ones, none that the player has, and none that he had lately as long as there are others.
class RandomQuestGenerateStrategy : public AQuestGenerateStrategy {
public:
    static void Describe(Engine::TypeBuilder<RandomQuestGenerateStrategy>& type);
    Definitions Choose(const QuestCategoryInstance& category, std::optional<int> amount) const override;

private:
    int _amount = 1;
};

// The first strategy whose condition holds.
class ConditionalQuestGenerateStrategy : public AQuestGenerateStrategy {
public:
    static void Describe(Engine::TypeBuilder<ConditionalQuestGenerateStrategy>& type);
    Definitions Choose(const QuestCategoryInstance& category, std::optional<int> amount) const override;

private:
    struct ConditionalStrategy {
        static void Describe(Engine::TypeBuilder<ConditionalStrategy>& type);
        std::shared_ptr<Conditions::ICondition> Condition;
        std::shared_ptr<AQuestGenerateStrategy> Strategy;
    };
    std::vector<ConditionalStrategy> _strategies;
    std::shared_ptr<AQuestGenerateStrategy> _defaultStrategy;
};

// Several rows of quests, of which the player does one at a time. What was done too much of one may count for the next.
class MultiTrackQuestGenerateStrategy : public AQuestGenerateStrategy {
public:
    using Track = std::vector<Engine::Ref<AQuestDefinition>>;
    static void Describe(Engine::TypeBuilder<MultiTrackQuestGenerateStrategy>& type);
    Definitions Choose(const QuestCategoryInstance& category, std::optional<int> amount) const override;
    bool HasChains() const override { return true; }
    AQuestDefinition* NextInChain(const AQuestDefinition& quest) const override;
    std::optional<QuestChainPlace> PlaceInChain(const AQuestDefinition& quest) const override;
    Quests OneOfEachChain(const Quests& quests) const override;

private:
    const Track* TrackOf(const AQuestDefinition& quest) const;
    std::vector<Track> _tracks;
};

}  // namespace Orvo::QuestSystem
