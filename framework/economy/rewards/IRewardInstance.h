#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/objects/Cast.h"
#include "engine/types/TypeFwd.h"

namespace Orvo::Rewards {

class IRewardInstance;
using Reward = std::shared_ptr<IRewardInstance>;
using RewardList = std::vector<Reward>;

struct AnalyticsRewardData {
    std::string AnalyticsId;
    int Amount = 0;
};

// A concrete reward: so many coins, that skin. Whoever gives it hands it to the global claimer; once that has said yes it is
// the player's, saved at the end of the frame, and marked as claimed.
class IRewardInstance {
public:
    virtual ~IRewardInstance() = default;

    virtual bool IsClaimed() const = 0;
    virtual void SetClaimed(bool isClaimed) = 0;
    // Independent of this one, but as claimed as it is.
    virtual Reward GetCopy() const = 0;
    template <class T>
    std::shared_ptr<T> GetCopy() const {
        return std::dynamic_pointer_cast<T>(GetCopy());
    }
    // Adds an entry for each thing that it gives.
    virtual void PopulateAnalyticsRewardData(std::vector<AnalyticsRewardData>&) const {}
};

// What rewards may be besides.
class IRewardInstanceHolder {  // wraps another one, as an offer does
public:
    virtual ~IRewardInstanceHolder() = default;
    virtual const Reward& RewardInstance() const = 0;
};
class IEmptyRewardInstance {  // gives nothing
public:
    virtual ~IEmptyRewardInstance() = default;
};
class IHiddenRewardInstance {  // isn't shown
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

// The base of all kinds:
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

// Several rewards in one.
class MultiRewardInstance : public ARewardInstance {
public:
    static void Describe(Engine::TypeBuilder<MultiRewardInstance>& type);

    MultiRewardInstance() = default;
    explicit MultiRewardInstance(RewardList rewards) : _rewards(std::move(rewards)) {}
    // One that holds several gives what it holds.
    explicit MultiRewardInstance(const Reward& reward);

    const RewardList& Rewards() const { return _rewards; }
    RewardList& Rewards() { return _rewards; }
    MultiRewardInstance& AddReward(Reward reward);
    // Also when all that it holds is nothing.
    bool IsEmpty() const;

    Reward GetCopy() const override;
    void PopulateAnalyticsRewardData(std::vector<AnalyticsRewardData>& list) const override;

private:
    RewardList _rewards;
};

}  // namespace Orvo::Rewards
