/*
 * Keeps the running operations in the order they were added and shows them as lines of text. The
 * list listens to each entry it creates, so progress, text and disposal all arrive in
 * HandleEntryChanged, which then has the subclass refresh its display. Entries leave the list only
 * on this path.
 */
#include "framework/ui/widgets/overlay/TweenActionOverlay.h"

#include "engine/types/Type.h"
#include "engine/ui/Text.h"

namespace Orvo::ActionProgressOverlay {

using Entry = IActionProgressOverlay::Entry;

Entry ActionProgressList::TryGetEntry(std::string_view actionID) const {
    auto entry = std::ranges::find(_entries, actionID, [](const Entry& candidate) -> std::string_view { return candidate->ActionID(); });
    return entry == _entries.end() ? nullptr : *entry;
}

Entry ActionProgressList::GetEntry(std::string_view actionID) {
    if (Entry listed = TryGetEntry(actionID)) return listed;
    auto entry = std::make_shared<ActionProgressEntry>(actionID);
    entry->OnChanged.AddListener({this, &ActionProgressList::HandleEntryChanged});
    _entries.push_back(entry);
    OnEntriesChanged();
    return entry;
}

void ActionProgressList::Clear(std::string_view actionID) {
    // The local pointer keeps the entry alive while its own dispatch removes it from the list.
    if (Entry listed = TryGetEntry(actionID)) listed->Dispose();
}

void ActionProgressList::HandleEntryChanged(ActionProgressEntry& entry) {
    // Compares the objects, not the IDs. A removed entry that changes again must not remove a
    // newer entry with the same ID.
    if (entry.MarkedForRemoval()) std::erase_if(_entries, [&](const Entry& candidate) { return candidate.get() == &entry; });
    OnEntriesChanged();
}

void TweenActionOverlay::OnEntriesChanged() {
    bool isShown = _showProgressInProduction && !Entries().empty();
    // Entries change often during an operation, so the state is requested only if it differs from
    // the current one.
    if (isShown != CurrentState()) SetStateAsync(isShown);
    if (!isShown || !_progressText) return;  // keep the last text while the overlay fades out
    std::string lines;
    for (const Entry& entry : Entries()) lines += entry->ToString() + "\n";
    _progressText->SetText(lines);
}

void TweenActionOverlay::Describe(Engine::TypeBuilder<TweenActionOverlay>& type) {
    type.Base<ABaseTweenLoadingOverlay>();
    type.Fields<&TweenActionOverlay::_progressText, &TweenActionOverlay::_showProgressInProduction>();
}

static const Engine::Described<TweenActionOverlayMediator> described;

}  // namespace Orvo::ActionProgressOverlay
