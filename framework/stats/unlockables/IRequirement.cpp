#include "framework/stats/unlockables/IRequirement.h"

namespace Orvo::Unlockables {

void IRequirement::AddFollower(const Engine::Action<>& follower) {
    // A data sheet outlives a reboot of the game, and neither its followers nor its sources do.
    if (!_followers.IsEmpty() && _followers.CountLiving() == 0) {
        _followers.Clear();
        UnregisterListeners();
    }
    if (_followers.IsEmpty()) RegisterListeners();
    if (_followers.AddUnique(follower)) StateChangedSignal().AddListener(follower);
}

void IRequirement::RemoveFollower(const Engine::Action<>& follower) {
    if (!_followers.Remove(follower)) return;
    StateChangedSignal().RemoveListener(follower);
    _followers.RemoveGone();
    if (_followers.IsEmpty()) UnregisterListeners();
}

}  // namespace Orvo::Unlockables
