#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/game/IService.h"
#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Rewards {

// Stores the IDs of all grants that the player has received on any device.
class IGrantLedger : public Core::IService {
public:
    // Returns whether the current save contains the grant.
    virtual bool Has(const std::string& id) const = 0;
    // Is called before a part of a grant is claimed, so that only changes after this call count as granted.
    virtual void BeginClaim() {}
    // Stores that the player has received the grant. `rewards` contains the claimed rewards.
    virtual void Write(const std::string& id, const RewardList& rewards) = 0;
    // Adds the store's receipt to the grant of a purchase.
    virtual void AddReceipt(const std::string& id, const std::string& receipt) {}

    virtual bool IsAllKnown() const = 0;
    // Sends new grants to the player's account, and claims grants from other devices that this save lacks. Returns false if the backend doesn't
    // answer.
    virtual Engine::Task<bool> Synchronize() = 0;
    // Sends all grants again. Used if the account was restored from a backup that lacks recent grants.
    virtual void ReportAgain() = 0;
};

// A purchase, a redeemed code, a reward for a video ad or a gift. It is stored in the player's account, so that each save of the player receives
// its rewards exactly once. Rewards that are claimed while the instance exists belong to the grant and are saved together with it.
//
//     Grant grant("code:" + code);
//     return !grant.IsNew() || claimer->TryClaim(reward);
class Grant {
public:
    // The same purchase, code or gift must have the same ID on all devices.
    explicit Grant(std::string id, std::string receipt = "");
    ~Grant();
    Grant(const Grant&) = delete;
    // The prefix of the grant IDs for video ads. Each watched video ad gets a new ID, because its reward is never requested again.
    static constexpr std::string_view Video = "film:";
    static std::string NewVideo();

    bool IsNew() const;
    // Notifies the ledger before a reward is claimed for the current grant. Does nothing if there is no current grant, or while a grant is being claimed:
    // what it has changed so far isn't the player's progress.
    static void BeginClaim();
    // Adds the claimed parts of the reward to the current grant, if there is one.
    static void Include(const Reward& reward);

    // Exists while a reward is claimed. Rewards that listeners of this claim grant in turn don't belong to the grant, because the listeners are also
    // called when the grant is claimed again on another device.
    class Claiming {
    public:
        Claiming() : _grant(std::exchange(_current, nullptr)), _outer(std::exchange(_claimed, _grant)) {}
        ~Claiming() { _current = _grant, _claimed = _outer; }
        Claiming(const Claiming&) = delete;

    private:
        Grant *_grant, *_outer;
    };
    // Includes rewards in the grant although they are claimed during another claim: the content of a chest, which is recorded in place of the
    // chest, and the welcome gift of a membership.
    class Unpacking {
    public:
        Unpacking() : _before(std::exchange(_current, _claimed ? _claimed : _current)) {}
        ~Unpacking() { _current = _before; }
        Unpacking(const Unpacking&) = delete;

    private:
        Grant* _before;
    };

    // Exists while a grant from another device is claimed. That grant already contains all rewards that were claimed there. Code that adds rewards
    // to a claim must check IsRestoring and skip them.
    class Restoring {
    public:
        Restoring() { ++_restoring; }
        ~Restoring() { --_restoring; }
        Restoring(const Restoring&) = delete;
    };
    static bool IsRestoring() { return _restoring > 0; }

private:
    std::string _id, _receipt;
    RewardList _claimedRewards;
    Grant* _outer;
    static inline Grant* _current = nullptr;
    static inline int _restoring = 0;
    static inline Grant* _claimed = nullptr;  // the grant whose rewards are being claimed
};

}  // namespace Orvo::Rewards
