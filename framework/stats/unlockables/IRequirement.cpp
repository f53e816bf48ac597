#include "framework/stats/unlockables/IRequirement.h"

namespace Orvo::Unlockables {

void IRequirement::AddFollower(const Engine::Action<>& follower) {
    // Requirements in data assets survive a restart of the game, but their followers and sources don't. So the old registration is removed first.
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

void IRequirement::AddFollower(const Engine::Action<>& follower, Core::Subscriptions& subscriptions) {
    AddFollower(follower);
    subscriptions.EndWith([requirement = Engine::Ref(this), follower] {
        if (requirement) requirement->RemoveFollower(follower);
    });
}

}  // namespace Orvo::Unlockables
