/*
 * Counts notifications in a tree of holders and reports changes upwards. A parent listens to its
 * children and dispatches its own signal when one of them does, so a badge near the root hears of
 * changes below. Totals are summed over the children on each request, not cached.
 * NotificationTurns listens to a flat list of holders and decides which of them may report unseen
 * notifications.
 */
#include "framework/ui/widgets/notifications/NotificationHolders.h"

#include "engine/types/Type.h"

namespace Orvo::NotificationIcons {

void GlobalNotificationHolder::SetOwnNotificationsCount(int count) {
    bool hasRisen = count > std::exchange(_ownNotificationsCount, count);
    // A rise from 2 to 5 makes all 5 unseen, not only the 3 new ones. A fall from 5 to 3 leaves
    // the unseen count alone.
    if (hasRisen) return SetOwnUnseenCount(count);
    if (count == 0) _ownUnseenCount = 0;
    _stateUpdatedSignal.Dispatch();
}

void GlobalNotificationHolder::SetOwnUnseenCount(int count) {
    if (std::exchange(_ownUnseenCount, count) != count) _stateUpdatedSignal.Dispatch();
}

template <class Holders>
static int Sum(const Holders& holders, int (INotificationHolder::*count)() const) {
    int sum = 0;
    for (const auto& holder : holders) {
        if (holder) sum += (*holder.*count)();
    }
    return sum;
}

// Children are asked through the virtual method, so a global child applies its own turn. In
// WaitingCount, a child without a turn therefore adds 0.
int GlobalNotificationHolder::Total(int ownCount, int (INotificationHolder::*count)() const) const {
    return _counting.Run(Name(), [&] { return ownCount + Sum(_globalChildHolders, count) + Sum(_dynamicChildHolders, count); });
}

int GlobalNotificationHolder::TotalNotificationsCount() const { return Total(_ownNotificationsCount, &INotificationHolder::TotalNotificationsCount); }
int GlobalNotificationHolder::WaitingCount() const { return Total(_ownUnseenCount, &INotificationHolder::TotalUnseenCount); }
int GlobalNotificationHolder::TotalUnseenCount() const { return HasTurn() ? WaitingCount() : 0; }

void GlobalNotificationHolder::AddDisplays(int count) {
    _displays += count;
    // The counts are the same, but WaitsForTurn depends on _displays, so NotificationTurns must
    // hear of this too.
    _stateUpdatedSignal.Dispatch();
}

void GlobalNotificationHolder::OnChildUpdated() {
    _telling.Run(Name(), [this] { _stateUpdatedSignal.Dispatch(); });
}

void GlobalNotificationHolder::Listen(INotificationHolder& child) {
    child.StateUpdatedSignal().AddListener({this, &GlobalNotificationHolder::OnChildUpdated});
}

void GlobalNotificationHolder::AddDynamicHolder(DynamicNotificationHolder& holder) {
    _dynamicChildHolders.emplace_back(&holder);
    Listen(holder);
}

void GlobalNotificationHolder::RemoveDynamicHolder(DynamicNotificationHolder& holder) {
    std::erase(_dynamicChildHolders, &holder);
    holder.StateUpdatedSignal().RemoveListener({this, &GlobalNotificationHolder::OnChildUpdated});
}

void GlobalNotificationHolder::PlayModeStarted() {
    EnhancedDataSheet::PlayModeStarted();
    for (const auto& child : _globalChildHolders) {
        if (child) Listen(*child);
    }
}

void GlobalNotificationHolder::PlayModeEnded() {
    EnhancedDataSheet::PlayModeEnded();
    _ownNotificationsCount = _ownUnseenCount = 0;
}

void NotificationTurns::OnCreate() {
    // The loop below dereferences the holders unchecked, so null entries must go first.
    std::erase(_holders, nullptr);
    for (const auto& holder : _holders) {
        holder->SetTurns(this);
        holder->StateUpdatedSignal().AddListener({this, &NotificationTurns::OnUpdated});
    }
    OnUpdated();
}

void NotificationTurns::OnDestroy() {
    for (const auto& holder : _holders) {
        if (holder) holder->SetTurns(nullptr);
    }
}

// If _mostAtOnce is 3, a holder with 3 waiting holders before it has no turn, but one with 2 has.
// Later holders don't matter.
bool NotificationTurns::HasTurn(const GlobalNotificationHolder& holder) const {
    int before = 0;
    for (const auto& other : _holders) {
        if (other == &holder) break;
        before += other && other->WaitsForTurn();
    }
    return before < _mostAtOnce;
}

void NotificationTurns::OnUpdated() {
    std::vector<bool> areWaiting;
    for (const auto& holder : _holders) areWaiting.push_back(holder && holder->WaitsForTurn());
    // Store the new states before the dispatch. This object listens to the same signals, so the
    // nested call finds equal states and returns instead of recursing. When the first of four
    // waiting holders is seen, the states differ and all are told, so the fourth can light up.
    if (std::exchange(_lit, areWaiting) == areWaiting) return;
    for (const auto& holder : std::vector(_holders)) {
        if (holder) holder->StateUpdatedSignal().Dispatch();
    }
}

void DynamicNotificationHolder::SetOwnNotificationsCount(int count) {
    _ownNotificationsCount = count;
    // Dispatches even if the count is unchanged, which also announces an unseen count set just
    // before.
    _stateUpdatedSignal.Dispatch();
}

void DynamicNotificationHolder::OnCreate() {
    if (_globalParentHolder) _globalParentHolder->AddDynamicHolder(*this);
}

void DynamicNotificationHolder::OnDestroy() {
    if (_globalParentHolder) _globalParentHolder->RemoveDynamicHolder(*this);
}

void GlobalNotificationHolder::Describe(Engine::TypeBuilder<GlobalNotificationHolder>& type) {
    type.Field("children", &GlobalNotificationHolder::_globalChildHolders).FormerName("globalChildHolders");
}

void NotificationTurns::Describe(Engine::TypeBuilder<NotificationTurns>& type) {
    type.Fields<&NotificationTurns::_holders, &NotificationTurns::_mostAtOnce>();
}

void DynamicNotificationHolder::Describe(Engine::TypeBuilder<DynamicNotificationHolder>& type) {
    type.Field("parent", &DynamicNotificationHolder::_globalParentHolder).FormerName("globalParentHolder");
}

}  // namespace Orvo::NotificationIcons
