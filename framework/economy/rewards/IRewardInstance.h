#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/Fwd.h"
#include "engine/objects/Cast.h"

namespace Orvo::Rewards {

class IRewardInstance;
using Reward = std::shared_ptr<IRewardInstance>;
using RewardList = std::vector<Reward>;

struct AnalyticsRewardData {
    std::string AnalyticsId;
    int Amount = 0;
};

// A specific reward, such as 100 coins or a skin. Pass it to the global claimer to grant it. After a successful claim the reward belongs to the
// player, is marked as claimed, and is saved at the end of the frame.
class IRewardInstance {
public:
    virtual ~IRewardInstance() = default;

    virtual bool IsClaimed() const = 0;
    virtual void SetClaimed(bool isClaimed) = 0;
    // Returns an independent copy with the same claimed state.
    virtual Reward GetCopy() const = 0;
    template <class T>
    std::shared_ptr<T> GetCopy() const {
        return std::dynamic_pointer_cast<T>(GetCopy());
    }
    // Adds one entry to the list for each item that the reward grants.
    virtual void PopulateAnalyticsRewardData(std::vector<AnalyticsRewardData>&) const {}
};

// Optional interfaces of rewards:
class IRewardInstanceHolder {  // contains another reward, like an offer
public:
    virtual ~IRewardInstanceHolder() = default;
    virtual const Reward& RewardInstance() const = 0;
};
class IEmptyRewardInstance {  // grants nothing
public:
    virtual ~IEmptyRewardInstance() = default;
};
class IHiddenRewardInstance {  // isn't displayed
public:
    virtual ~IHiddenRewardInstance() = default;
};
class IHasAmount {
public:
    virtual ~IHasAmount() = default;
    virtual int Amount() const = 0;
};
class IRewardComparable {
public:
    virtual ~IRewardComparable() = default;
    virtual bool RewardEquals(const IRewardInstance& other) const = 0;
};

// The base of all rewards:
//
//     class SkinReward : public ARewardInstance {
//     public:
//         static void Describe(Engine::TypeBuilder<SkinReward>& type);  // type.SaveName("SkinRew").Base<ARewardInstance>() …
//         Reward GetCopy() const override { return std::make_shared<SkinReward>(*this); }
class ARewardInstance : public IRewardInstance {
public:
    static void Describe(Engine::TypeBuilder<ARewardInstance>& type);

    bool IsClaimed() const override { return _isClaimed; }
    void SetClaimed(bool isClaimed) override { _isClaimed = isClaimed; }

private:
    bool _isClaimed = false;
};

class EmptyRewardInstance : public ARewardInstance, public IEmptyRewardInstance, public IHiddenRewardInstance, public IRewardComparable {
public:
    static void Describe(Engine::TypeBuilder<EmptyRewardInstance>& type);
    Reward GetCopy() const override { return std::make_shared<EmptyRewardInstance>(*this); }
    bool RewardEquals(const IRewardInstance& other) const override;
};

// Combines several rewards.
class MultiRewardInstance : public ARewardInstance {
public:
    static void Describe(Engine::TypeBuilder<MultiRewardInstance>& type);

    MultiRewardInstance() = default;
    explicit MultiRewardInstance(RewardList rewards) : _rewards(std::move(rewards)) {}
    // Contains `reward`. If this is a MultiRewardInstance, contains the parts of `reward` instead, so that they aren't nested.
    explicit MultiRewardInstance(const Reward& reward);

    const RewardList& Rewards() const { return _rewards; }
    RewardList& Rewards() { return _rewards; }
    MultiRewardInstance& AddReward(Reward reward);
    // Returns true if there are no parts, or if all parts are empty rewards.
    bool IsEmpty() const;

    Reward GetCopy() const override;
    void PopulateAnalyticsRewardData(std::vector<AnalyticsRewardData>& list) const override;

private:
    RewardList _rewards;
};

}  // namespace Orvo::Rewards
