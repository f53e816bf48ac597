#include "framework/economy/rewards/Grant.h"

#include "framework/core/game/AGame.h"
#include "framework/core/text/StringHelper.h"
#include "framework/economy/rewards/Chests.h"
#include "framework/economy/rewards/RewardUtils.h"

namespace Orvo::Rewards {

Grant::Grant(std::string id) : _id(std::move(id)), _outer(std::exchange(_current, this)) {}
Grant::~Grant() { _current = _outer; }

std::string Grant::NewFilm() { return std::string(Film) + Utils::StringHelper::GetGloballyUniqueID(16); }

bool Grant::IsNew() const {
    auto* ledger = Core::AGame::Service<IGrantLedger>();
    return !ledger || !ledger->Has(_id);
}

void Grant::Include(const Reward& reward) {
    auto* ledger = _current ? Core::AGame::Service<IGrantLedger>() : nullptr;
    if (!ledger) return;
    for (const Reward& part : RewardUtils::FlattenRewardInstanceToList(reward)) {
        // What was in a chest has been claimed by itself.
        if (!part->IsClaimed() || Engine::Is<ChestRewardInstance>(part.get()) || Engine::Is<IEmptyRewardInstance>(part.get())) continue;
        Reward copy = part->GetCopy();
        RewardUtils::ResetClaimedState(*copy);
        _current->_brought.push_back(std::move(copy));
    }
    if (!_current->_brought.empty()) ledger->Write(_current->_id, _current->_brought);
}

}  // namespace Orvo::Rewards
