#pragma once

#include "engine/tasks/Task.h"
#include "framework/core/game/IService.h"
#include "framework/economy/rewards/IRewardInstance.h"

namespace Orvo::Rewards {

// Knows all that the player was ever granted, on any device.
class IGrantLedger : public Core::IService {
public:
    // Whether the save that he plays on has it.
    virtual bool Has(const std::string& id) const = 0;
    // Is called before a part of a grant is claimed, so that only what changes from then on counts as granted.
    virtual void BeginClaim() {}
    // It has it from now on, with all that it brought.
    virtual void Write(const std::string& id, const RewardList& brought) = 0;

    virtual bool IsAllKnown() const = 0;
    // Tells the account what it doesn't know yet, and gives the player what this save lacks. False where there is no answer.
    virtual Engine::Task<bool> Exchange() = 0;
    // The account has come back from a backup, and lacks what it knew since then.
    virtual void TellAgain() = 0;
};

// Something that was paid for, redeemed, earned by a film or sent as a gift. It is kept with the account, so that whichever of the player's saves
// goes on has it, once. What is claimed while this lasts is what it brings, and is saved together with it.
//
//     Grant grant("code:" + code);
//     return !grant.IsNew() || claimer->TryClaim(reward);
class Grant {
public:
    // One and the same thing has the same ID on all devices.
    explicit Grant(std::string id);
    ~Grant();
    Grant(const Grant&) = delete;
    // Each film is another one, and nobody asks for it again.
    static constexpr std::string_view Film = "film:";
    static std::string NewFilm();

    bool IsNew() const;
    // Tells the ledger that something is about to be claimed. Does nothing if there is no grant.
    static void BeginClaim();
    // Belongs to the grant that lasts, if there is one.
    static void Include(const Reward& reward);

    // What a claim sets off is no part of the grant: wherever that is claimed again, it comes by itself.
    class Claiming {
    public:
        Claiming() : _grant(std::exchange(_current, nullptr)), _outer(std::exchange(_claimed, _grant)) {}
        ~Claiming() { _current = _grant, _claimed = _outer; }
        Claiming(const Claiming&) = delete;

    private:
        Grant *_grant, *_outer;
    };
    // But for what lay in a chest, which brings that in place of itself, and for the welcome gift of a membership.
    class Unpacking {
    public:
        Unpacking() : _before(std::exchange(_current, _claimed ? _claimed : _current)) {}
        ~Unpacking() { _current = _before; }
        Unpacking(const Unpacking&) = delete;

    private:
        Grant* _before;
    };

    // It was claimed on another device, and brings all that it brought there. Whoever adds something to a claim leaves that out.
    class Returning {
    public:
        Returning() { ++_returning; }
        ~Returning() { --_returning; }
        Returning(const Returning&) = delete;
    };
    static bool IsReturning() { return _returning > 0; }

private:
    std::string _id;
    RewardList _brought;
    Grant* _outer;
    static inline Grant* _current = nullptr;
    static inline int _returning = 0;
    static inline Grant* _claimed = nullptr;  // to which what is just being claimed belongs
};

}  // namespace Orvo::Rewards
