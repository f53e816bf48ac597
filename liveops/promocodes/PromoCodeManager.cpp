/*
 * Redeems promo codes so that an interrupted request can be finished later. A code is validated by
 * the server, its reward is turned into a grant, and the grant is saved before the server is asked
 * to assign the code. FinishGrant sends that request, removes the grant once an answer arrives and
 * then pays the reward; without an answer the grant stays for another try. The grants in _data and
 * the ledger of redeemed rewards are the shared state that prevents losses and double payments. A
 * separate content check looks for mistakes in the configured codes.
 */
#include "liveops/promocodes/PromoCodeManager.h"

#include <set>

#include "engine/content/AssetReview.h"
#include "engine/types/DidYouMean.h"
#include "engine/types/Type.h"
#include "framework/core/definitions/AUniqueDefinition.h"
#include "framework/core/text/Debug.h"
#include "framework/core/text/StringHelper.h"
#include "framework/economy/currencies/ICurrencyManager.h"
#include "framework/economy/rewards/Grant.h"
#include "framework/economy/rewards/IGlobalRewardClaimer.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/economy/rewards/UnknownRewards.h"

#include "services/cloud/backend/DeviceWorld.h"

namespace Entities::PromoCodes {

using Engine::Task;
using Orvo::Core::AGame;
using Orvo::Rewards::IGrantLedger;
using Orvo::Rewards::Reward;
using Orvo::Rewards::RewardUtils;

// All or nothing: a single preset without a reward makes the whole result null, so that a code is
// never redeemed for part of its rewards.
Reward RewardPresetPromoCodeAction::TryGetReward() const {
    Orvo::Rewards::RewardList rewards;
    for (const auto& record : _rewardPresets) {
        rewards.push_back(record.TryGenerateReward(true, nullptr));
        if (!rewards.back()) return nullptr;
    }
    return RewardUtils::FromList(std::move(rewards));
}

Reward PromotionCodeDefinition::TryGetReward() const {
    Orvo::Rewards::RewardList rewards;
    for (const auto& action : _actions) {
        // A null action counts as a failure too, for the same reason as in the presets above.
        rewards.push_back(action ? action->TryGetReward() : nullptr);
        if (!rewards.back()) return nullptr;
    }
    return RewardUtils::FromList(std::move(rewards));
}

// Throws if there is no server, so it has to be called inside the try blocks of the requests,
// which turn the exception into NO_ANSWER.
static IPromoCodeServer& Server() {
    auto* server = AGame::Service<IPromoCodeServer>();
    if (!server) throw std::runtime_error("Codes can't be checked without a backend");
    return *server;
}

// Returns nothing for text that this game can't read. ValidateAndClaimCode then answers NO_ANSWER
// rather than calling the code invalid.
std::optional<PromotionCodeDefinition> PromoCodeManager::DeserializeResponse(std::string_view text) {
    try {
        return Orvo::Saving::SaveSerializer::Global().Read<PromotionCodeDefinition>(text);
    } catch (const std::exception& error) {
        Debug::LogError(fmt::format("Failed to read promo code: {}", error.what()));
        return std::nullopt;
    }
}

static void ReportUnread(const std::string& name, const std::vector<std::string>& validNames, const std::string& place, Engine::AssetReview& review) {
    review.Report(fmt::format("Nothing reads '{}'.{}", name, Engine::DidYouMean(name, validNames, "There are")), place);
}

// Returns the class of the objects in a value, which may be a pointer or a list. Returns null for other values.
static const Engine::Type* ClassIn(const Engine::ValueKind& kind) {
    // Unwraps one layer per call: a list of pointers to objects takes two steps to reach the
    // class. Kinds with several parts aren't unwrapped.
    return kind.Parts().size() == 1 ? ClassIn(*kind.Parts().front()) : dynamic_cast<const Engine::Type*>(&kind);
}

// Reports classes, members and IDs in the rewards of a code that don't exist. `type` is the class of objects without a "$type", or null.
static void FindUnknownNames(const Engine::Json& rewards, const Engine::Type* type, const std::vector<std::string>& validNames,
                             const std::string& place, Engine::AssetReview& review) {
    // An object's own "$type" overrides the class expected from the member that holds it.
    if (rewards.contains("$type")) type = Engine::Type::Find(rewards.value("$type", ""));
    for (const auto& [name, value] : rewards.items()) {
        const Engine::Type* typeOfValue = type;
        // In a list the names are only indexes, so they aren't checked and the elements inherit
        // the class of the list.
        if (type && rewards.is_object() && !name.starts_with('$')) {
            const Engine::TypeMember* member = type->FindMember(Engine::DataForm::Saved, name);
            std::vector<std::string> members;
            for (const auto& other : type->Members(Engine::DataForm::Saved)) members.push_back(other.Name());
            if (!member) ReportUnread(name, members, place, review);
            // Below an unknown member the class is null, so that one wrong name isn't followed by
            // a report for each name inside it.
            typeOfValue = member ? ClassIn(member->Kind()) : nullptr;
        }
        if (value.is_structured()) FindUnknownNames(value, typeOfValue, validNames, place, review);
        if (!value.is_string()) continue;
        const auto text = value.get<std::string>();
        // Strings under "$type" must name a class; all others, also those directly in lists, are
        // taken for IDs of definitions.
        if (name == "$type" ? Engine::Type::Find(text) != nullptr : std::ranges::find(validNames, text) != validNames.end()) continue;
        review.Report(fmt::format("Players can't redeem this code, because '{}' doesn't exist.{}", text, Engine::DidYouMean(text, validNames)),
                      place);
    }
}

static const Engine::Reviewed<Orvo::EngineGameServices::PromoCodeConfig> reviewed([](const auto& config, Engine::AssetReview& review) {
    std::vector<std::string> ids;
    // The IDs of all definitions are collected first, because the rewards of any code may refer to
    // them.
    for (const auto& [asset, file] : review.All()) {
        if (auto* definition = Engine::As<Orvo::Data::IUniqueDefinition>(asset)) ids.push_back(definition->UniqueID());
    }
    std::set<std::string> codes;
    int number = 0;
    for (const Engine::Json& code : config.PromoCodes) {
        const std::string location = fmt::format("promoCodes[{}]", number++);
        auto date = [&](const char* name) { return Orvo::DateTime::Parse(code.value(name, "")); };
        if (!codes.insert(code.value("code", "")).second) review.Report("Another entry has the same code. Set a new one.", location + ".code");
        for (const char* name : {"startDate", "expirationDate"}) {
            // A missing date is allowed; only one that is present but unreadable is reported.
            if (code.contains(name) && !date(name))
                review.Report("This isn't a date such as 2024-05-01T10:00:00Z.", fmt::format("{}.{}", location, name));
        }
        // Compares only if both dates could be read. Equal dates are reported as well, because the
        // code would have no time to be valid.
        if (date("startDate") && date("expirationDate") && *date("expirationDate") <= *date("startDate"))
            review.Report("The code ends before it begins.", location + ".expirationDate");
        // A new member of the entries has to be added here, or the check reports it as unread.
        const std::vector<std::string> members = {"code", "startDate", "expirationDate", "claimLimit", "actions"};
        for (const auto& [name, value] : code.items()) {
            if (!name.starts_with('$') && std::ranges::find(members, name) == members.end()) ReportUnread(name, members, location, review);
        }
        // Starts without a class, so member names are checked only from the first object with a
        // known "$type" downwards. Strings are checked from the start.
        FindUnknownNames(code.value("actions", Engine::Json()), nullptr, ids, location + ".actions", review);
    }
});

Task<ValidateResponse> PromoCodeManager::ValidatePromoCodeWithServer(std::string code) {
    try {
        auto answer = co_await Server().ValidatePromoCode(code);
        if (answer.ReturnCode != ResponseCode::SUCCESS) co_return {answer.ReturnCode, {}};
        // SUCCESS can come with an empty definition, if the server accepts the code but its reward
        // can't be read. Callers have to check both.
        co_return {ResponseCode::SUCCESS, DeserializeResponse(answer.Value)};
    } catch (const std::exception& error) {
        Debug::LogError(fmt::format("Failed to validate promo code: {}", error.what()));
    }
    co_return {ResponseCode::NO_ANSWER, {}};
}

// The key of a code in the ledger. Every use has to go through this function, because a grant
// stored under another prefix wouldn't be found and would count as new.
static std::string GrantOf(const std::string& code) { return "code:" + code; }

// Fetches the reward if the player has redeemed the code on another device and this save doesn't contain it yet.
static Task<bool> FetchGrantOfOtherDevice(std::string code) {
    Engine::Ref<IGrantLedger> ledger = AGame::Service<IGrantLedger>();
    // A grant that this save already has isn't news, so the caller keeps its answer
    // ALREADY_CLAIMED.
    if (!ledger || ledger->Has(GrantOf(code))) co_return false;
    co_await ledger->Synchronize();
    // The ledger is tested again, because it may have gone away during the wait.
    co_return ledger && ledger->Has(GrantOf(code));
}

Task<ValidateResponse> PromoCodeManager::ValidateAndClaimCode(std::string code) {
    // First finishes an earlier request for this code. If none is saved, this returns without
    // asking the server.
    if (co_await FinishGrant(code) == ResponseCode::SUCCESS) co_return {ResponseCode::SUCCESS, {}};
    ValidateResponse response = co_await ValidatePromoCodeWithServer(code);
    if (response.Code == ResponseCode::SUCCESS) {
        // Accepted but unreadable codes give NO_ANSWER, so the player can try again later.
        response.Code = response.Config ? co_await TryClaimPromoCode(*response.Config, code) : ResponseCode::NO_ANSWER;
    } else if (_data->GetValue()->Find(code)) {
        // The save still holds an unfinished grant for this code, so a refusal now isn't final and
        // the player shouldn't be told that it is.
        response.Code = ResponseCode::NO_ANSWER;
    } else if (response.Code == ResponseCode::ALREADY_CLAIMED && co_await FetchGrantOfOtherDevice(code)) {
        response.Code = ResponseCode::SUCCESS;
    }
    co_return response;
}

Task<int> PromoCodeManager::TryClaimPromoCode(const PromotionCodeDefinition& definition, std::string code) {
    PromoCodesSO& data = *_data->GetValue();
    // A grant that is already saved keeps its reward and its request ID. Only a new one is built
    // from the definition.
    if (!data.Find(code)) {
        auto reward = definition.TryGetReward();
        if (RewardUtils::IsEmpty(reward) || HasUnknownParts(reward)) {
            Debug::LogError("Failed to parse promo code action.");
            co_return ResponseCode::NO_ANSWER;  // not invalid: the reward may need an update of the game, so the player must keep the code
        }
        // The ID is made once and saved with the grant, so each repetition sends the same ID
        // instead of looking like a new request.
        data.Add({code, std::move(reward), Orvo::Utils::StringHelper::GetGloballyUniqueID(20)});
    }
    co_return co_await FinishGrant(code);
}

Task<int> PromoCodeManager::FinishGrant(std::string code) {
    PromoCodesSO::Grant* savedGrant = _data->GetValue()->Find(code);
    // A second call for the same code, such as the player entering it while FinishSavedGrants is
    // at work, gives up instead of sending the request twice.
    if (!savedGrant || _runningRequests.contains(code)) co_return ResponseCode::NO_ANSWER;
    // Works on a copy, because the list or the whole save can change during the request and leave
    // the pointer dangling.
    PromoCodesSO::Grant grant = *savedGrant;
    _runningRequests.insert(code);
    std::optional<int> answer;
    try {
        answer = co_await Server().ClaimPromoCode(code, grant.Request, Orvo::Saving::SaveSerializer::Global().Write(grant.Reward));
    } catch (const std::exception& error) {
        Debug::LogError(fmt::format("Failed to redeem promo code: {}", error.what()));
    }
    // Reached after an exception too. Otherwise the code would stay blocked until the game is
    // restarted.
    _runningRequests.erase(code);
    // Without an answer nobody knows whether the server has assigned the code, so the grant stays
    // saved and is tried again.
    if (!answer) co_return ResponseCode::NO_ANSWER;
    // Removes the finished request from the current save, which may be another one than before the request, for example that of the cloud. The reward
    // can still be claimed below, because the server has assigned the code to this player.
    _data->GetValue()->Remove(code);
    // The code may have been used up by this player on another device. If its reward arrives
    // through the ledger, that is a success.
    if (answer == ResponseCode::ALREADY_CLAIMED && co_await FetchGrantOfOtherDevice(code)) co_return ResponseCode::SUCCESS;
    // Other refusals are final: the grant has been removed above and won't be sent again.
    if (answer != ResponseCode::SUCCESS) co_return *answer;
    Orvo::Rewards::Grant redeemed(GrantOf(code));
    // The reward is already recorded for this player, so it mustn't be paid a second time.
    if (!redeemed.IsNew()) co_return ResponseCode::SUCCESS;
    auto* claimer = AGame::Service<Orvo::Rewards::IGlobalRewardClaimer>();
    if (claimer && claimer->TryClaim(grant.Reward, std::make_shared<Orvo::Rewards::OpenWindowClaimMetaData>())) co_return ResponseCode::SUCCESS;
    // The reward couldn't be paid, so the grant returns to the save with its old request ID.
    _data->GetValue()->Add(std::move(grant));
    co_return ResponseCode::NO_ANSWER;
}

Task<> PromoCodeManager::LoadRoutine(Orvo::Loader::ProgressCallback) {
    // Loading ends without waiting for the server, so the game can start while there is none.
    AGame::WhenService<IPromoCodeServer>().Then({this, &PromoCodeManager::OnServer});
    co_return;
}

// Finishes one request after another, so that neither the server nor the starting game has to handle all of them at once.
Task<> PromoCodeManager::FinishSavedGrants() {
    // Copies the codes first, because FinishGrant removes grants from the list and would
    // invalidate an iteration over it.
    std::vector<std::string> unfinishedCodes;
    for (const auto& grant : _data->GetValue()->Grants()) unfinishedCodes.push_back(grant.Code);
    for (std::string& code : unfinishedCodes) {
        // The result isn't needed: a request that got no answer remains saved, and the next code
        // still gets its turn.
        co_await FinishGrant(std::move(code));
        co_await Engine::NextFrame();
    }
}

// The pointer leads into the vector, so it is valid only until the next Add or Remove.
PromoCodesSO::Grant* PromoCodesSO::Find(std::string_view code) {
    auto found = std::ranges::find(_grants, code, &Grant::Code);
    return found == _grants.end() ? nullptr : &*found;
}
// Doesn't look for duplicates; TryClaimPromoCode calls Find first.
void PromoCodesSO::Add(Grant grant) {
    _grants.push_back(std::move(grant));
    SetDirty(Orvo::Saving::DirtyFlag::Immediate);  // saved before the request is sent, so that the reward can't be lost
}
void PromoCodesSO::Remove(std::string_view code) {
    // Removes every grant with this code and does nothing to the list if there is none.
    std::erase_if(_grants, [code](const Grant& grant) { return grant.Code == code; });
    SetDirty(Orvo::Saving::DirtyFlag::OnEndOfFrame);  // saved together with the claimed reward
}

void RewardPresetPromoCodeAction::Describe(Engine::TypeBuilder<RewardPresetPromoCodeAction>& type) {
    type.Saved<&RewardPresetPromoCodeAction::_rewardPresets>();
}
void RewardPromoCodeAction::Describe(Engine::TypeBuilder<RewardPromoCodeAction>& type) {
    // Saved data refers to the class by this name, so it has to stay even if the class is renamed.
    type.SaveName("RIPromoCodeAction");
    type.Saved("RewInstance", &RewardPromoCodeAction::_rewardInstance);
}
void PromotionCodeDefinition::Describe(Engine::TypeBuilder<PromotionCodeDefinition>& type) {
    type.Saved<&PromotionCodeDefinition::_code, &PromotionCodeDefinition::_actions>();
}
// The reward itself is saved, not just the code, so a grant can be finished after a restart
// without validating again.
void PromoCodesSO::Grant::Describe(Engine::TypeBuilder<Grant>& type) { type.Saved<&Grant::Code, &Grant::Reward, &Grant::Request>(); }
void PromoCodesSO::Describe(Engine::TypeBuilder<PromoCodesSO>& type) { type.Saved("unfinished", &PromoCodesSO::_grants).Replace(); }
void PromoCodeManager::Describe(Engine::TypeBuilder<PromoCodeManager>& type) {
    type.Base<ABaseServiceManager>();
    type.Field<&PromoCodeManager::_data>();
}
static const Engine::Described<PromoCodesDataVariable> variable;

}  // namespace Entities::PromoCodes
