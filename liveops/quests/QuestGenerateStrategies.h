#pragma once

#include "liveops/quests/QuestCategoryInstance.h"

// Strategies that choose which quests of a category the player gets.
namespace Orvo::QuestSystem {

class AQuestGenerateStrategy {
public:
    using Definitions = std::vector<AQuestDefinition*>;
    virtual ~AQuestGenerateStrategy() = default;

    // Returns the quests to add. Only a random choice uses amount (by default, the number that designers have set). Doesn't change the category.
    virtual Definitions Choose(const QuestCategoryInstance& category, std::optional<int> amount = std::nullopt) const = 0;

    // Returns true if quests form chains, in which the next quest is given as soon as the previous one is completed.
    virtual bool HasChains() const { return false; }
    virtual AQuestDefinition* NextInChain(const AQuestDefinition& quest) const { return nullptr; }
    virtual std::optional<QuestChainPlace> PlaceInChain(const AQuestDefinition& quest) const { return std::nullopt; }
    virtual Quests OneOfEachChain(const Quests& quests) const { return quests; }

    // A strategy dispatches this signal if the player should get further quests now. Its category then calls Choose again. Has no
    // effect if the strategy is only a part of a ConditionalQuestGenerateStrategy.
    mutable Engine::Signal<> MoreQuestsRequested;

    // Reports mistakes for ./play --check. path is the place of the strategy in the data of the category.
    virtual void FindMistakes(const AQuestCategoryDefinition& category, const std::string& path, Engine::AssetReview& review) const {}
};

// Chooses all available quests of the category.
class AllQuestGenerateStrategy : public AQuestGenerateStrategy {
public:
    static void Describe(Engine::TypeBuilder<AllQuestGenerateStrategy>& type);
    Definitions Choose(const QuestCategoryInstance& category, std::optional<int> amount) const override;
};

// Chooses no quests, so that remote data can pause a category.
class NoneQuestGenerateStrategy : public AQuestGenerateStrategy {
public:
    static void Describe(Engine::TypeBuilder<NoneQuestGenerateStrategy>& type);
    Definitions Choose(const QuestCategoryInstance&, std::optional<int>) const override { return {}; }
};

// Chooses the listed quests, regardless of those in the category.
class SpecificQuestGenerateStrategy : public AQuestGenerateStrategy {
public:
    static void Describe(Engine::TypeBuilder<SpecificQuestGenerateStrategy>& type);
    Definitions Choose(const QuestCategoryInstance& category, std::optional<int> amount) const override;

private:
    std::vector<Engine::Ref<AQuestDefinition>> _quests;  // the chosen quests
};

// Chooses different random quests that the player doesn't have. Repeats recent quests only if there are no others.
class RandomQuestGenerateStrategy : public AQuestGenerateStrategy {
public:
    static void Describe(Engine::TypeBuilder<RandomQuestGenerateStrategy>& type);
    Definitions Choose(const QuestCategoryInstance& category, std::optional<int> amount) const override;
    void FindMistakes(const AQuestCategoryDefinition& category, const std::string& path, Engine::AssetReview& review) const override;

private:
    int _amount = 1;  // the number of quests
};

// Uses the first strategy whose condition is true.
class ConditionalQuestGenerateStrategy : public AQuestGenerateStrategy {
public:
    static void Describe(Engine::TypeBuilder<ConditionalQuestGenerateStrategy>& type);
    Definitions Choose(const QuestCategoryInstance& category, std::optional<int> amount) const override;
    void FindMistakes(const AQuestCategoryDefinition& category, const std::string& path, Engine::AssetReview& review) const override;

private:
    struct ConditionalStrategy {
        static void Describe(Engine::TypeBuilder<ConditionalStrategy>& type);
        std::shared_ptr<Conditions::ICondition> Condition;
        std::shared_ptr<AQuestGenerateStrategy> Strategy;
    };
    std::vector<ConditionalStrategy> _strategies;              // each with its condition; the first one whose condition is met is used
    std::shared_ptr<AQuestGenerateStrategy> _defaultStrategy;  // used if no condition is met
};

// Several chains of quests. The player does one quest of each chain at a time. The surplus of one may count for the next.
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
    struct TrackInfo {
        static void Describe(Engine::TypeBuilder<TrackInfo>& type);
        Track Quests;
    };
    void SetTracks(const std::vector<TrackInfo>& tracks);
    const Track* TrackOf(const AQuestDefinition& quest) const;
    std::vector<Track> _tracks;  // lists of quests that the player does one after another
};

}  // namespace Orvo::QuestSystem
