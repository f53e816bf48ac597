#include "framework/ui/widgets/overlay/TweenActionOverlay.h"

#include "engine/types/Type.h"
#include "engine/ui/Text.h"

namespace Orvo::ActionProgressOverlay {

using Entry = IActionProgressOverlay::Entry;

Entry AActionProgressOverlayService::TryGetEntry(std::string_view actionID) const {
    auto entry = std::ranges::find(_entries, actionID, [](const Entry& one) -> std::string_view { return one->ActionID(); });
    return entry == _entries.end() ? nullptr : *entry;
}

Entry AActionProgressOverlayService::GetEntry(std::string_view actionID) {
    if (Entry listed = TryGetEntry(actionID)) return listed;
    auto entry = std::make_shared<ActionProgressEntry>(actionID);
    entry->OnChanged.AddListener({this, &AActionProgressOverlayService::HandleEntryChanged});
    _entries.push_back(entry);
    OnEntriesChanged();
    return entry;
}

void AActionProgressOverlayService::Clear(std::string_view actionID) {
    if (Entry listed = TryGetEntry(actionID)) listed->Dispose();
}

void AActionProgressOverlayService::HandleEntryChanged(ActionProgressEntry& entry) {
    if (entry.MarkedForRemoval()) std::erase_if(_entries, [&](const Entry& one) { return one.get() == &entry; });
    OnEntriesChanged();
}

void TweenActionOverlay::OnCreate() {
    ApplyDestroyProtectionType();
    OnLoaded();
    SetStateAsync(false, true, true);
}

Engine::Task<> TweenActionOverlay::SetStateAsync(bool newState, bool immediate, bool force) {
    bool isNew = newState != _currentState || force;
    if (isNew) {
        CurrentAnimation().Kill();
        _currentState = newState;
        CurrentAnimation().Play();
    }
    if (immediate) CurrentAnimation().Kill(true);
    if (isNew) co_await WaitForEndOfFade();
}

Engine::Task<> TweenActionOverlay::WaitForEndOfFade() {
    if (Engine::Tween* fade = CurrentAnimation().Tween()) co_await fade->Ended();
}

void TweenActionOverlay::OnEntriesChanged() {
    bool isShown = _showProgressInProduction && !Entries().empty();
    if (isShown != _currentState) SetStateAsync(isShown);
    if (!isShown || !_progressText) return;  // the last text fades out with the overlay
    std::string lines;
    for (const Entry& entry : Entries()) lines += entry->ToString() + "\n";
    _progressText->SetText(lines);
}

void TweenActionOverlay::Describe(Engine::TypeBuilder<TweenActionOverlay>& type) {
    type.Base<ABaseServiceManager>();
    type.Field("showAnimation", &TweenActionOverlay::_showAnimation);
    type.Field("hideAnimation", &TweenActionOverlay::_hideAnimation);
    type.Field("progressText", &TweenActionOverlay::_progressText);
    type.Field("showProgressInProduction", &TweenActionOverlay::_showProgressInProduction);
}
static const Engine::Described<TweenActionOverlay> overlay;

void TweenActionOverlayMediator::Describe(Engine::TypeBuilder<TweenActionOverlayMediator>& type) { type.Base<AActionProgressOverlayMediator>(); }
static const Engine::Described<TweenActionOverlayMediator> mediator;

}  // namespace Orvo::ActionProgressOverlay
