#pragma once

#include "engine/tasks/TaskLock.h"
#include "framework/core/loader/ALoadableServiceManager.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/saving/containers/PersistentVariables.h"

namespace Orvo::CloudSave {

// Which grants a save has. It goes with the save from device to device.
class GrantsSO : public Saving::APersistentVariableSaveObjectDirty {
public:
    static void Describe(Engine::TypeBuilder<GrantsSO>& type);
    bool Has(const std::string& id) const { return std::ranges::count(Ids, id) > 0; }
    // Of the oldest ones nobody will tell any more.
    void Add(const std::string& id);

    std::string Player;                          // whose account wrote them down
    std::int64_t Revision = 0;                   // all there up to this one,
    bool IsReadAgain = false;                    // the player has had all films that the account names
    std::vector<std::string> Ids;                // and these, the oldest first; of films only until the account knows them
    std::map<std::string, std::string> Waiting;  // texts of what couldn't be given yet, as by an older version of the game
};
class GrantsVariable : public Saving::APersistentVariableDirty<GrantsSO> {};

// One that the account doesn't know yet. It stays on the device, whichever save goes on there.
struct NewGrant {
    static void Describe(Engine::TypeBuilder<NewGrant>& type);
    std::string Id;
    Rewards::Reward Brought;  // none where nobody remembers
};
class NewGrantsVariable : public Saving::APersistentListVariable<NewGrant> {};

// Writes grants down with the player's account, and gives him those that came from his other devices.
class GrantLedger : public Loader::ALoadableServiceManager<Rewards::IGrantLedger>, public Rewards::IGrantLedger {
public:
    static void Describe(Engine::TypeBuilder<GrantLedger>& type);

    bool Has(const std::string& id) const override { return Data().Has(id); }
    void BeginClaim() override;
    void Write(const std::string& id, const Rewards::RewardList& brought) override;
    bool IsAllKnown() const override { return New().empty(); }
    Engine::Task<bool> Exchange() override;
    void TellAgain() override;

protected:
    Engine::Task<> LoadRoutine(Loader::ProgressCallback progressCallback) override;
    void PopulateDependencies(Loader::ServiceTypes& dependencies) const override;

    using Result = Rewards::IGlobalRewardClaimer::Result;
    // What has come from elsewhere is the player's. He may want to see it.
    virtual void Show(Rewards::Reward reward, Result result);

private:
    GrantsSO& Data() const { return *_grants->GetValue(); }
    std::vector<NewGrant>& New() const { return _newGrants->GetValue()->List; }
    void OnGameLoaded() { Exchange(); }
    void TellNewAccount(const std::string& player);
    void TellAll();
    // Whether that was all; none where there is no answer.
    Engine::Task<std::optional<bool>> ExchangePage();
    // Whether that was all.
    bool TakeAll(const Engine::Json& answer);
    void Take(const std::string& id, std::string text);
    void GiveWaiting();
    // What is left of it, if anything.
    std::optional<std::string> Give(std::string text, Rewards::RewardList& given, Result& shown);

    Engine::Ref<GrantsVariable> _grants;
    Engine::Ref<NewGrantsVariable> _newGrants;
    Engine::TaskLock _exchanging;
};

}  // namespace Orvo::CloudSave
