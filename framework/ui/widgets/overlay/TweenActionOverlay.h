#pragma once

#include "framework/ui/screen/LoadingOverlay.h"
#include "framework/ui/widgets/overlay/IActionProgressOverlay.h"

namespace Engine {
class Text;
}

namespace Orvo::ActionProgressOverlay {

// Keeps the list. Subclasses show it.
class ActionProgressList : public IActionProgressOverlay {
public:
    const std::vector<Entry>& Entries() const { return _entries; }
    Entry TryGetEntry(std::string_view actionID) const;  // none when it isn't listed
    Entry GetEntry(std::string_view actionID) override;
    void Clear(std::string_view actionID) override;

protected:
    virtual void OnEntriesChanged() = 0;

private:
    void HandleEntryChanged(ActionProgressEntry& entry);
    std::vector<Entry> _entries;
};

// Comes when something is listed, and goes with the last entry.
class TweenActionOverlay : public View::ATweenLoadingOverlay<TweenActionOverlay>, public ActionProgressList {
public:
    static void Describe(Engine::TypeBuilder<TweenActionOverlay>& type);

protected:
    void OnEntriesChanged() override;

private:
    Engine::Ref<Engine::Text> _progressText;
    bool _showProgressInProduction = false;  // else it is never seen
};

class TweenActionOverlayMediator : public ActionProgressOverlayMediator<TweenActionOverlay> {};

}  // namespace Orvo::ActionProgressOverlay
