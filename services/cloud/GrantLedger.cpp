/*
 * Keeps the grants in a save in step with the list of the player's account. Write puts the ID of a
 * new grant into the save, and the whole grant into a list on this device that waits to be sent.
 * Synchronize then exchanges pages with the backend under a lock, starting after the revision that
 * the save already contains. Rewards that arrive are first stored as text in Waiting, and are
 * claimed after the last page.
 */
#include "services/cloud/GrantLedger.h"

#include <nlohmann/json.hpp>

#include "engine/types/Type.h"
#include "framework/core/text/Debug.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/saving/SaveSerializer.h"
#include "services/cloud/CloudCodeManager.h"
#include "services/cloud/backend/ABackend.h"

namespace Orvo::CloudSave {

using Core::AGame;
using Engine::Json;
using Engine::Task;
using Rewards::IGlobalRewardClaimer;
using Saving::DirtyFlag;
namespace SaveSerializer = Saving::SaveSerializer;

void GrantsSO::Add(const std::string& id) {
    constexpr std::size_t maxCount = 1000;
    if (Has(id)) return;
    // Makes room for one more ID. Of 1,000 IDs, the oldest is erased and 999 stay; of 1,200 in a
    // loaded save, 201 are erased. Either way the list has 1,000 after push_back.
    if (Ids.size() >= maxCount) Ids.erase(Ids.begin(), Ids.end() - (maxCount - 1));
    Ids.push_back(id);
}

void GrantLedger::BeginClaim() {
    if (auto* cloud = AGame::Service<ICloudSaveData>()) cloud->TrackProgress(ICloudSaveData::IsChangingAutomatically());
}

void GrantLedger::Write(const std::string& id, const Rewards::RewardList& brought) {
    Data().Add(id);
    Data().SetDirty(DirtyFlag::OnEndOfFrame);
    auto found = std::ranges::find(NewGrants(), id, &NewGrant::Id);
    if (found == NewGrants().end()) found = NewGrants().insert(found, {.Id = id});
    found->Brought = Rewards::RewardUtils::FromList(brought);
    _newGrants->SetDirty(DirtyFlag::OnEndOfFrame);
    if (auto* cloud = AGame::Service<ICloudSaveData>()) cloud->TrackProgress(true);
}

void GrantLedger::AddReceipt(const std::string& id, const std::string& receipt) {
    constexpr std::size_t longest = 100'000;  // a longer one couldn't be sent
    auto grant = std::ranges::find(NewGrants(), id, &NewGrant::Id);
    if (grant != NewGrants().end() && receipt.size() <= longest) grant->Receipt = receipt;
}

// If the grants in the save were recorded by another account, reports all of them to the current one. This happens if the backend has deleted the
// player.
void GrantLedger::ReportToNewAccount(const std::string& player) {
    if (Data().Player == player) return;
    Data().Player = player;
    ReportAll();
}

void GrantLedger::ReportAgain() {
    // StoreGrant removes the IDs of recorded videos from the save, so Has can't recognise them
    // when the list is read from its start. This flag keeps their rewards from being granted a
    // second time.
    Data().IsReadAgain = true;
    ReportAll();
}

void GrantLedger::ReportAll() {
    std::set<std::string> newIDs;
    // Grants that already wait to be sent keep their reward and receipt, because only missing IDs
    // are added. If b waits and the save has a and b, the list becomes b, a, and a is sent without
    // a reward.
    for (const NewGrant& grant : NewGrants()) newIDs.insert(grant.Id);
    for (const std::string& id : Data().Ids) {
        if (newIDs.insert(id).second) NewGrants().push_back({.Id = id});
    }
    Data().Revision = 0;
    Data().SetDirty(DirtyFlag::OnEndOfFrame);
    _newGrants->SetDirty(DirtyFlag::OnEndOfFrame);
}

static std::string TextOf(const NewGrant& grant) {
    constexpr std::size_t longest = 100'000;
    // An empty text stands for an unknown reward as well as for one that is too large. The ID is
    // sent all the same, and StoreGrant then records it without granting anything.
    std::string text = grant.Brought ? SaveSerializer::Global().Write(grant.Brought) : "";
    if (text.size() <= longest) return text;
    Debug::LogError(fmt::format("[Grants] The reward of {} is too large to be recorded", grant.Id));
    return "";
}

Task<bool> GrantLedger::Synchronize() {
    auto lock = co_await _exchanging.Take();
    std::optional<bool> isAll = co_await SynchronizePage();
    while (isAll == false) {
        co_await Engine::NextFrame();  // a backend on the device answers immediately, so a long list would block the game
        isAll = co_await SynchronizePage();
    }
    // Also runs after a failed page, because earlier pages may have brought rewards, and others
    // may be left from before.
    GrantWaiting();
    co_return isAll.has_value();
}

// Returns as many new grants as the server accepts in one request.
static Json NextToSend(const std::vector<NewGrant>& grants) {
    constexpr int maxPerRequest = 100;
    constexpr std::size_t mostLetters = 200'000;
    Json next = Json::array();
    std::size_t letters = 0;
    for (const NewGrant& grant : grants | std::views::take(maxPerRequest)) {
        std::string text = TextOf(grant);
        letters += text.size() + grant.Receipt.size();
        // A single grant fits in any case: its text and its receipt have at most 100,000 letters
        // each, and exactly 200,000 don't exceed the limit. Otherwise a large grant could block
        // the list.
        if (letters > mostLetters) break;
        next.push_back({{"id", grant.Id}, {"text", std::move(text)}});
        if (!grant.Receipt.empty()) next.back()["receipt"] = grant.Receipt;
    }
    return next;
}

Task<std::optional<bool>> GrantLedger::SynchronizePage() {
    auto* backend = AGame::Service<EngineGameServices::ABackend>();
    std::string player = backend ? backend->PlayerId() : "";
    ReportToNewAccount(player);
    const Json sentGrants = NextToSend(NewGrants());
    auto answer = co_await EngineGameServices::CallBackend("grants", {{"after", Data().Revision}, {"add", sentGrants}});
    // Data is read anew here, as another save may have been loaded during the request. An answer
    // for a different player is dropped, and the grants stay in the list to be sent again.
    if (!answer.Sucessfull || Data().Player != player) co_return std::nullopt;
    try {
        bool isAll = StoreGrants(Json::parse(answer.Value));
        std::erase_if(NewGrants(), [&](const NewGrant& grant) {
            return std::ranges::any_of(sentGrants, [&](const Json& each) { return each.at("id") == grant.Id; });
        });
        _newGrants->SetDirty(DirtyFlag::OnEndOfFrame);
        // With 250 small new grants, the first two requests return false here even if the backend
        // has nothing more to send, and the third returns true.
        co_return isAll&& IsAllKnown();
    } catch (const std::exception& error) {
        Debug::LogError(fmt::format("[Grants] The answer can't be read: {}", error.what()));
    }
    co_return std::nullopt;
}

// Parses the whole answer before it changes anything, because an error halfway could lead to rewards that are granted twice.
bool GrantLedger::StoreGrants(const Json& answer) {
    std::vector<std::pair<std::string, std::string>> granted;
    for (const Json& grant : answer.at("grants")) granted.emplace_back(grant.at("id"), grant.at("text"));
    std::int64_t revision = answer.at("revision").get_ref<const Json::number_integer_t&>();
    bool isAll = answer.at("isAll").get<bool>();
    // Without this check, Synchronize could repeat the same request forever if the backend
    // announced more grants but sent none.
    if (revision < Data().Revision || (!isAll && granted.empty())) throw std::runtime_error("The answer makes no progress");
    Data().Revision = revision;
    for (auto& [id, text] : granted) StoreGrant(id, std::move(text));
    // Must come after the loop, because StoreGrant reads the flag, and must wait for the last
    // page, because old videos can be on any of them.
    if (isAll) Data().IsReadAgain = false;
    Data().SetDirty(DirtyFlag::OnEndOfFrame);
    return isAll;
}

void GrantLedger::StoreGrant(const std::string& id, std::string text) {
    bool isVideo = id.starts_with(Rewards::Grant::Video);
    // Must run before the ID is added below, or each grant would look known and its reward would
    // be lost.
    if (!Data().Has(id) && !text.empty() && !(isVideo && Data().IsReadAgain)) Data().Waiting[id] = std::move(text);
    if (isVideo) std::erase(Data().Ids, id);
    else Data().Add(id);
}

// Grants waiting rewards, and records them in the same save. Parts that can't be granted now, such as those of a season that is over, stay
// in the list and don't block others.
void GrantLedger::GrantWaiting() {
    Rewards::RewardList rewards;
    Result claimResult;
    if (Data().Waiting.empty()) return;
    ICloudSaveData::ChangeAutomatically([&] {
        // The map is emptied first, so the loop runs over the detached content while unfinished
        // grants are put back into Data().Waiting under their ID.
        for (auto& [id, text] : std::exchange(Data().Waiting, {})) {
            if (auto waiting = ClaimStoredReward(std::move(text), rewards, claimResult)) Data().Waiting[id] = std::move(*waiting);
        }
    });
    if (rewards.empty()) return;
    Data().SetDirty(DirtyFlag::OnEndOfFrame);
    Rewards::Reward reward = Rewards::RewardUtils::FromList(std::move(rewards));
    if (Rewards::RewardUtils::HasVisibleParts(reward)) Show(reward, claimResult);
}

std::optional<std::string> GrantLedger::ClaimStoredReward(std::string text, Rewards::RewardList& rewards, Result& claimResult) {
    auto* claimer = AGame::Service<IGlobalRewardClaimer>();
    Rewards::Reward reward;
    Engine::Guarded("Reading the grant " + text, [&] { reward = SaveSerializer::Global().Read<Rewards::Reward>(text); });
    if (!claimer || !reward) return text;
    Rewards::RewardList unclaimedParts = Rewards::RewardUtils::FlattenRewardInstanceToList(reward);
    // Remembers what was unclaimed before the attempt. If part A was claimed earlier, B is claimed
    // now and C isn't possible yet, only B is added to rewards, and the grant stays in the list
    // because of C.
    std::erase_if(unclaimedParts, [](const Rewards::Reward& part) { return part->IsClaimed(); });
    Result result;
    bool isComplete = false;
    Rewards::Grant::Restoring restoring;
    Engine::Guarded("Claiming the grant " + text, [&] { isComplete = claimer->TryClaimSilently(reward, result, false); });
    std::ranges::copy_if(unclaimedParts, std::back_inserter(rewards), [](const Rewards::Reward& part) { return part->IsClaimed(); });
    if (!claimResult) claimResult = result;
    else if (result) claimResult->Merge(*result);
    return isComplete ? std::nullopt : std::optional(SaveSerializer::Global().Write(reward));
}

void GrantLedger::Show(Rewards::Reward, Result result) {
    if (auto* claimer = AGame::Service<IGlobalRewardClaimer>()) claimer->PerformInstantClaim(result);
}

// At the start

Task<> GrantLedger::LoadRoutine(Loader::ProgressCallback) {
    // Loading doesn't wait for the exchange, which starts once the game is loaded.
    AGame::WhenLoadedPromise().Then({this, &GrantLedger::Synchronize});
    co_return;
}

void GrantsSO::Describe(Engine::TypeBuilder<GrantsSO>& type) {
    type.Saved<&GrantsSO::Player>();
    type.Saved<&GrantsSO::Revision>().AtLeast(0);
    type.Saved<&GrantsSO::IsReadAgain>();
    type.Saved<&GrantsSO::Ids>().Replace();
    type.Saved<&GrantsSO::Waiting>().Replace();
}
void NewGrant::Describe(Engine::TypeBuilder<NewGrant>& type) { type.Saved<&NewGrant::Id, &NewGrant::Brought, &NewGrant::Receipt>(); }
void GrantLedger::Describe(Engine::TypeBuilder<GrantLedger>& type) {
    type.Base<Core::ABaseServiceManager>();
    type.Fields<&GrantLedger::_grants, &GrantLedger::_newGrants>();
}
static const Engine::Described<GrantsVariable, NewGrantsVariable> described;

}  // namespace Orvo::CloudSave
