/*
 * Keeps the state of a running operation and gives callers access to it by ID. The Set overloads
 * fetch or create the entry first and then change it, and each change is announced through
 * OnChanged. The mediator forwards to whichever overlay it finds at the time of the call.
 */
#include "framework/ui/widgets/overlay/IActionProgressOverlay.h"

#include "engine/math/Truncate.h"
#include "framework/core/text/FormatHelper.h"

namespace Orvo::ActionProgressOverlay {

using Entry = IActionProgressOverlay::Entry;

// Both values are stored before the single dispatch, so listeners don't see a new progress with an
// old text.
void ActionProgressEntry::Set(float progress, std::string context) {
    _progress = progress;
    _context = std::move(context);
    OnChanged.Dispatch(*this);
}

void ActionProgressEntry::Dispose() {
    _markedForRemoval = true;
    OnChanged.Dispatch(*this);
}

std::string ActionProgressEntry::ToString() const {
    const std::string& text = _context.empty() ? _actionID : _context;
    // Truncated, not rounded: 0.999 gives 99, so 100 doesn't appear before the operation has
    // reached 1.
    return _progress < 0 ? text : fmt::format("{} ({})", text, Utils::FormatHelper::FormatPercent(Engine::Truncate<int>(_progress * 100)));
}

Entry IActionProgressOverlay::Set(std::string_view actionID, float progress) {
    Entry entry = GetEntry(actionID);
    entry->SetProgress(progress);
    return entry;
}

Entry IActionProgressOverlay::Set(std::string_view actionID, std::string context) {
    Entry entry = GetEntry(actionID);
    entry->SetContext(std::move(context));
    return entry;
}

Entry IActionProgressOverlay::Set(std::string_view actionID, float progress, std::string context) {
    Entry entry = GetEntry(actionID);
    entry->Set(progress, std::move(context));
    return entry;
}

Entry AActionProgressOverlayMediator::GetEntry(std::string_view actionID) {
    IActionProgressOverlay* overlay = FindOverlay();
    // Without an overlay, each call creates a separate entry, even for the same ID.
    return overlay ? overlay->GetEntry(actionID) : std::make_shared<ActionProgressEntry>(actionID);
}

void AActionProgressOverlayMediator::Clear(std::string_view actionID) {
    if (IActionProgressOverlay* overlay = FindOverlay()) overlay->Clear(actionID);
}

}  // namespace Orvo::ActionProgressOverlay
