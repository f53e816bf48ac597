/*
 * Tracks the current grant and records in the ledger what is claimed under it. A Grant makes
 * itself current on construction and restores the outer one on destruction, so grants must end in
 * reverse order. A claim calls BeginClaim before it and Include after it; without a current grant
 * or a ledger, both do nothing.
 */
#include "framework/economy/rewards/Grant.h"

#include "framework/core/game/AGame.h"
#include "framework/core/text/StringHelper.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/RewardUtils.h"
#include "framework/saving/BinaryFormatterUtils.h"

namespace Orvo::Rewards {

// Replaces long IDs by a hash, because IDs from stores and messages have any length, but accounts store only short ones.
static std::string Shortened(std::string id) {
    constexpr std::size_t longest = 100;
    if (id.size() <= longest) return id;
    auto hash = Saving::BinaryFormatterUtils::GetMD5Hash({reinterpret_cast<const std::uint8_t*>(id.data()), id.size()});
    // Keeps the prefix up to the colon, cut to 20 characters: "code:" with 200 more characters
    // becomes "code:" and 32 hex digits. Without a colon, npos + 1 wraps to 0 and the prefix is
    // empty.
    std::string kind = id.substr(0, id.find(':') + 1).substr(0, 20);
    return fmt::format("{}{:02x}", kind, fmt::join(hash, ""));
}

Grant::Grant(std::string id, std::string receipt)
    : _id(Shortened(std::move(id))), _receipt(std::move(receipt)), _outer(std::exchange(_current, this)) {}
Grant::~Grant() { _current = _outer; }

std::string Grant::NewVideo() { return std::string(Video) + Utils::StringHelper::GetGloballyUniqueID(16); }

bool Grant::IsNew() const {
    auto* ledger = Core::AGame::Service<IGrantLedger>();
    return !ledger || !ledger->Has(_id);
}

void Grant::BeginClaim() {
    auto* ledger = _current && !_claimed ? Core::AGame::Service<IGrantLedger>() : nullptr;
    if (ledger) ledger->BeginClaim();
}

void Grant::Include(const Reward& reward) {
    auto* ledger = _current ? Core::AGame::Service<IGrantLedger>() : nullptr;
    if (!ledger) return;
    for (const Reward& part : RewardUtils::FlattenRewardInstanceToList(reward)) {
        // Chests are skipped, because their content was recorded when it was claimed.
        if (!part->IsClaimed() || Engine::Is<ChestRewardInstance>(part.get()) || Engine::Is<IEmptyRewardInstance>(part.get())) continue;
        Reward copy = part->GetCopy();
        // The copy is stored as unclaimed so that it can be claimed again elsewhere; the original
        // keeps its mark.
        RewardUtils::ResetClaimedState(*copy);
        _current->_claimedRewards.push_back(std::move(copy));
    }
    if (_current->_claimedRewards.empty()) return;
    // Passes the whole list so far: after a second claim under one grant, the parts of both are
    // written under the same ID.
    ledger->Write(_current->_id, _current->_claimedRewards);
    ledger->AddReceipt(_current->_id, _current->_receipt);
}

}  // namespace Orvo::Rewards
