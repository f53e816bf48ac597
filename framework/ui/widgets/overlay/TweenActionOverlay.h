#pragma once

#include "framework/ui/screen/LoadingOverlay.h"
#include "framework/ui/widgets/overlay/IActionProgressOverlay.h"

namespace Orvo::ActionProgressOverlay {

// Manages the list of operations. Subclasses display it.
class ActionProgressList : public IActionProgressOverlay {
public:
    const std::vector<Entry>& Entries() const { return _entries; }
    Entry TryGetEntry(std::string_view actionID) const;  // null if there is no such entry
    Entry GetEntry(std::string_view actionID) override;
    void Clear(std::string_view actionID) override;

protected:
    virtual void OnEntriesChanged() = 0;

private:
    void HandleEntryChanged(ActionProgressEntry& entry);
    std::vector<Entry> _entries;
};

// Is visible while there is at least one operation.
class TweenActionOverlay : public View::ATweenLoadingOverlay<TweenActionOverlay>, public ActionProgressList {
public:
    static void Describe(Engine::TypeBuilder<TweenActionOverlay>& type);

protected:
    void OnEntriesChanged() override;

private:
    Engine::Ref<Engine::Text> _progressText;
    bool _showProgressInProduction = false;  // if false, the overlay is never shown, not even in development builds
};

class TweenActionOverlayMediator : public ActionProgressOverlayMediator<TweenActionOverlay> {};

}  // namespace Orvo::ActionProgressOverlay
