#include "services/cloud/CloudSaveVariable.h"

#include "engine/types/Type.h"

namespace Orvo::CloudSave {

using Saving::DirtyFlag;

void CloudSaveSO::SetChanged(DirtyFlag changeFlag) {
    if (_isObsolete) return;
    _changed = DateTime::UtcNow();
    SetDirty(std::max(changeFlag, DirtyFlag::WithinOneSecond));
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
    if (!hasChanged) _changed = std::nullopt;
    SetDirty(DirtyFlag::OnEndOfFrame);
}

void CloudSaveSO::ClearData() {
    SetSynced("");
    _isObsolete = true;
    SetDirty(DirtyFlag::Immediate);
}

void CloudSaveSO::Describe(Engine::TypeBuilder<CloudSaveSO>& type) {
    type.Saved("revision", &CloudSaveSO::_revision);
    type.Saved("sent", &CloudSaveSO::_sent).Replace();
    type.Saved("changed", &CloudSaveSO::_changed);
}
static const Engine::Described<CloudSaveSO> described;
static const Engine::Described<CloudSaveVariable> describedVariable;

}  // namespace Orvo::CloudSave
