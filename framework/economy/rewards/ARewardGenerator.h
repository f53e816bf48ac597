#pragma once

#include "framework/core/game/IService.h"
#include "framework/economy/rewards/IRewardInstance.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::Rewards {

// Additional data for generating a reward, such as a tier. Most generators don't need a context.
class IRewardGeneratorContext {
public:
    virtual ~IRewardGeneratorContext() = default;
};

class TieredBundleGeneratorContext : public IRewardGeneratorContext {
public:
    explicit TieredBundleGeneratorContext(int tier) : Tier(tier) {}
    int Tier;
};

// Provides the context of the current game state, such as the stage that the player has reached.
class IRewardGeneratorContextProvider : public Core::IService {
public:
    virtual const IRewardGeneratorContext* GetContext() = 0;
};

// Generates rewards from rules that designers define, such as the content of a chest or the prizes of a wheel. With simplify, amounts of the same
// currency are added up.
class ARewardGenerator : public Saving::SavedDefinition {
public:
    using Context = IRewardGeneratorContext;

    // Generates a reward. Returns null if there is nothing to grant.
    virtual Reward TryGenerateReward(bool simplify = false, const Context* context = nullptr) const = 0;
    // Generates a reward. Returns an empty reward if there is nothing to grant.
    Reward GenerateReward(bool simplify = false, const Context* context = nullptr) const;
    // Generates up to `count` rewards, and stops early if there is nothing to grant. A roll table with adaptive weights doesn't stop: it leaves out
    // the empty results.
    virtual RewardList TryGenerateRewards(int count, bool simplify = false, const Context* context = nullptr) const;
    // Returns count rewards, or an empty list if one of them is null.
    RewardList GenerateRewards(int count, bool simplify = false, const Context* context = nullptr) const;

    // Returns whether this generator uses the generator `reference`, directly or indirectly.
    virtual bool ContainsReference(const ARewardGenerator& reference) const { return false; }
    // Returns mistakes in the data, such as missing records. A test checks all generators of the game.
    virtual std::vector<std::string> FindMistakes() const { return {}; }
    // Returns whether this generator can use the context. If not, sets targetContextName to the name of the context that it needs.
    virtual bool IsContextUsable(const Context* context, std::string& targetContextName) const { return true; }

protected:
    // Returns the context as a TContext. If it has another type, logs an error and returns null.
    template <class TContext>
    static const TContext* ValidateContext(const Context* context) {
        auto* fitting = Engine::As<const TContext>(context);
        if (!fitting) ReportInvalidContext(typeid(TContext));
        return fitting;
    }

private:
    static void ReportInvalidContext(const std::type_info& neededType);
};

// Modifies a generated reward, for example with a bonus.
class ARewardModifier {
public:
    virtual ~ARewardModifier() = default;
    virtual std::string ToString() const;
    virtual void ModifyReward(const Reward& reward, const IRewardGeneratorContext* context) const = 0;
    // Modifies the reward and returns it, or another reward that replaces it.
    virtual Reward Replace(Reward reward, const IRewardGeneratorContext* context) const {
        ModifyReward(reward, context);
        return reward;
    }
    // Modifies an amount that is displayed before the reward is generated. Returns false if the modifier doesn't affect it.
    virtual bool TryModifyDisplayValue(double& value, const IRewardGeneratorContext* context) const { return false; }
};

// Defines a single reward: an amount of a currency, the result of another generator, or nothing.
class ARewardPreset {
public:
    virtual ~ARewardPreset() = default;
    virtual bool IsAvailable(const IRewardGeneratorContext* context) const { return true; }
    virtual bool ContainsReference(const ARewardGenerator& reference) const { return false; }
    // Generates the reward. Returns null if there is nothing to grant.
    virtual Reward TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const = 0;
};

class AModifiedRewardPreset : public ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<AModifiedRewardPreset>& type);
    const std::shared_ptr<ARewardModifier>& Modifier() const { return _modifier; }
    // Returns the amount as changed by the modifier, for displays that are shown before the reward is generated.
    double ShownAmount(double amount, const IRewardGeneratorContext* context) const {
        if (_modifier) _modifier->TryModifyDisplayValue(amount, context);
        return amount;
    }

protected:
    void ModifyReward(const Reward& reward, const IRewardGeneratorContext* context) const;
    // Applies the modifier to the reward and returns it. If the new amount is below 1, returns an empty reward instead.
    Reward Finish(Reward reward, const IRewardGeneratorContext* context) const;

private:
    std::shared_ptr<ARewardModifier> _modifier;  // changes the generated reward, for example multiplies it
};

}  // namespace Orvo::Rewards
