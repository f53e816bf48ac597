#pragma once

#include "engine/tasks/TaskLock.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/saving/containers/PersistentVariables.h"
#include "services/cloud/BaseCloudSaveManager.h"

namespace Orvo::CloudSave {

// Stores which grants are contained in this save. It is uploaded with the save.
class GrantsSO : public Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<GrantsSO>& type);
    bool Has(const std::string& id) const { return std::ranges::count(Ids, id) > 0; }
    // Adds the ID of a grant. Only the newest 1,000 IDs are kept.
    void Add(const std::string& id);

    std::string Player;                          // ID of the account in which the grants of this save are recorded
    std::int64_t Revision = 0;                   // the save contains all grants of the account up to this revision
    bool IsReadAgain = false;                    // while the account's list is read again from the start, its video rewards aren't granted again
    std::vector<std::string> Ids;                // further grants in the save, oldest first; video ads only until the account has recorded them
    std::map<std::string, std::string> Waiting;  // rewards that can't be granted yet, for example because this version doesn't know them
};
class GrantsVariable : public Saving::APersistentVariableDirty<GrantsSO> {};

// A grant that the account hasn't recorded yet. It stays on the device, even if another save is loaded.
struct NewGrant {
    static void Describe(Engine::TypeBuilder<NewGrant>& type);
    std::string Id;
    Rewards::Reward Brought;  // the granted reward; null if only its ID is known
    std::string Receipt;      // the store's receipt of a purchase; contains private data, so it must not be logged
};
class NewGrantsVariable : public Saving::APersistentListVariable<NewGrant> {};

// Records grants with the player's account, and grants rewards that were recorded by the player's other devices. Loads
// after the save from the cloud, which may replace the list of grants.
class GrantLedger : public Loader::ALoadableServiceManager<Rewards::IGrantLedger, ICloudSaveData>, public Rewards::IGrantLedger {
public:
    static void Describe(Engine::TypeBuilder<GrantLedger>& type);

    bool Has(const std::string& id) const override { return Data().Has(id); }
    void BeginClaim() override;
    void Write(const std::string& id, const Rewards::RewardList& brought) override;
    void AddReceipt(const std::string& id, const std::string& receipt) override;
    bool IsAllKnown() const override { return NewGrants().empty(); }
    Engine::Task<bool> Synchronize() override;
    void ReportAgain() override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;

    using Result = Rewards::IGlobalRewardClaimer::Result;
    // Shows rewards that were recorded by another device and are granted now.
    virtual void Show(Rewards::Reward reward, Result result);

private:
    GrantsSO& Data() const { return *_grants->GetValue(); }
    std::vector<NewGrant>& NewGrants() const { return _newGrants->GetValue()->List; }
    void ReportToNewAccount(const std::string& player);
    void ReportAll();
    // Sends new grants to the account, and receives one page of grants of other devices. Returns true if nothing is left to send or receive, and null
    // if the request failed.
    Engine::Task<std::optional<bool>> SynchronizePage();
    // Stores the grants in the backend's answer, so that they are granted later. Returns false if the backend has more of them.
    bool StoreGrants(const Engine::Json& answer);
    void StoreGrant(const std::string& id, std::string text);
    void GrantWaiting();
    // Grants a reward that is stored as text. Returns the parts that can't be granted now as text, or null if everything is granted.
    std::optional<std::string> ClaimStoredReward(std::string text, Rewards::RewardList& rewards, Result& claimResult);

    Engine::Ref<GrantsVariable> _grants;
    Engine::Ref<NewGrantsVariable> _newGrants;
    Engine::TaskLock _exchanging;
};

}  // namespace Orvo::CloudSave
