#pragma once

#include "framework/core/game/IService.h"
#include "framework/economy/rewards/IRewardInstance.h"
#include "framework/saving/DefinitionsTranslator.h"

namespace Orvo::Rewards {

// For whom or for what a reward is made. Most generators work without one.
class IRewardGeneratorContext {
public:
    virtual ~IRewardGeneratorContext() = default;
};

class TieredBundleGeneratorContext : public IRewardGeneratorContext {
public:
    explicit TieredBundleGeneratorContext(int tier) : Tier(tier) {}
    int Tier;
};

// Gives the context of what is going on now, such as the stage that the player has reached.
class IRewardGeneratorContextProvider : public Core::IService {
public:
    virtual const IRewardGeneratorContext* GetContext() = 0;
};

// Makes rewards, as designers have laid down: the content of a chest, the prizes of a wheel. With simplify, amounts of one
// currency are summed up.
class ARewardGenerator : public Saving::SavedDefinition {
public:
    using Context = IRewardGeneratorContext;

    // None when there is nothing to give.
    virtual Reward TryGenerateReward(bool simplify = false, const Context* context = nullptr) const = 0;
    // Nothing is an empty reward here.
    Reward GenerateReward(bool simplify = false, const Context* context = nullptr) const;
    // One after another; ends with the first that is none, so there may be fewer.
    virtual RewardList TryGenerateRewards(int count, bool simplify = false, const Context* context = nullptr) const;
    // All, or an empty list.
    RewardList GenerateRewards(int count, bool simplify = false, const Context* context = nullptr) const;

    // Whether the other one is reached from here.
    virtual bool ContainsReference(const ARewardGenerator& reference) const { return false; }
    // What its designer has overlooked; a test asks every generator of the game.
    virtual std::vector<std::string> FindMistakes() const { return {}; }
    // Otherwise it gives the name of the context that it needs.
    virtual bool IsContextUsable(const Context* context, std::string& targetContextName) const { return true; }

protected:
    // None, with an error in the log, when it is another one.
    template <class TContext>
    static const TContext* ValidateContext(const Context* context) {
        auto* fitting = Engine::As<const TContext>(context);
        if (!fitting) ReportInvalidContext(typeid(TContext));
        return fitting;
    }

private:
    static void ReportInvalidContext(const std::type_info& needed);
};

// Changes what a preset has made, as a bonus does.
class ARewardModifier {
public:
    virtual ~ARewardModifier() = default;
    virtual std::string ToString() const;
    virtual void ModifyReward(const Reward& reward, const IRewardGeneratorContext* context) const = 0;
    // The same for an amount that is shown before anything is made.
    virtual bool TryModifyDisplayValue(double& value, const IRewardGeneratorContext* context) const { return false; }
};

// A small recipe for one reward: an amount of a currency, what another generator gives, nothing.
class ARewardPreset {
public:
    virtual ~ARewardPreset() = default;
    virtual bool IsAvailable(const IRewardGeneratorContext* context) const { return true; }
    virtual bool ContainsReference(const ARewardGenerator& reference) const { return false; }
    // None when there is nothing to give.
    virtual Reward TryGenerateReward(bool simplify, const IRewardGeneratorContext* context) const = 0;
};

class AModifiedRewardPreset : public ARewardPreset {
public:
    static void Describe(Engine::TypeBuilder<AModifiedRewardPreset>& type);
    const std::shared_ptr<ARewardModifier>& Modifier() const { return _modifier; }
    // What the player sees before anything is made: the amount as the modifier will have it.
    double ShownAmount(double amount, const IRewardGeneratorContext* context) const {
        if (_modifier) _modifier->TryModifyDisplayValue(amount, context);
        return amount;
    }

protected:
    void ModifyReward(const Reward& reward, const IRewardGeneratorContext* context) const;
    // Modifies it; one with an amount below 1 becomes an empty one.
    Reward Finish(Reward reward, const IRewardGeneratorContext* context) const;

private:
    std::shared_ptr<ARewardModifier> _modifier;
};

}  // namespace Orvo::Rewards
