#include "services/cloud/CloudSaveVariable.h"

#include "engine/types/Type.h"

namespace Orvo::CloudSave {

using Saving::DirtyFlag;

void CloudSaveSO::SetChanged(const DateTime& now, DirtyFlag changeFlag) {
    if (_state == State::Asks) _meanwhile = now;
    if (_state != State::GoesOn) return;
    _changed = now;
    SetDirty(std::max(changeFlag, DirtyFlag::WithinOneSecond));
}

void CloudSaveSO::GoOn() {
    _state = State::GoesOn;
    if (auto meanwhile = std::exchange(_meanwhile, std::nullopt)) SetChanged(*meanwhile, DirtyFlag::OnEndOfFrame);
}

void CloudSaveSO::SetSent(std::string revision) {
    constexpr std::size_t most = 10;
    if (_sent.size() == most) _sent.erase(_sent.begin());
    _sent.push_back(std::move(revision));
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void CloudSaveSO::SetSynced(std::string revision, bool hasChanged) {
    _revision = std::move(revision);
    _sent.clear();
    if (!hasChanged) _changed = _meanwhile = std::nullopt;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void CloudSaveSO::GiveWay() {
    SetSynced("");
    _state = State::GaveWay;
    SetDirty(DirtyFlag::Immediate);
}

void CloudSaveSO::Describe(Engine::TypeBuilder<CloudSaveSO>& type) {
    type.Saved<&CloudSaveSO::_revision>();
    type.Saved<&CloudSaveSO::_sent>().Replace();
    type.Saved<&CloudSaveSO::_changed>();
}
static const Engine::Described<CloudSaveSO> described;
static const Engine::Described<CloudSaveVariable> describedVariable;

}  // namespace Orvo::CloudSave
