#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/AGame.h"

namespace Orvo::ActionProgressOverlay {

// A long operation that is displayed to the player. The code that runs the operation must call Dispose at its end, even if it fails.
class ActionProgressEntry : public Engine::Tracked {
public:
    explicit ActionProgressEntry(std::string_view actionID) : _actionID(actionID) {}

    const std::string& ActionID() const { return _actionID; }
    float Progress() const { return _progress; }  // 0 to 1, or negative if the progress is unknown
    void SetProgress(float progress) { Set(progress, _context); }
    const std::string& Context() const { return _context; }  // the text for the player
    void SetContext(std::string context) { Set(_progress, std::move(context)); }
    void Set(float progress, std::string context);

    void Dispose();
    bool MarkedForRemoval() const { return _markedForRemoval; }
    Utils::SafeSignal<ActionProgressEntry&> OnChanged;

    std::string ToString() const;  // for example "Updating account info... (50%)"

private:
    std::string _actionID;
    float _progress = -1;
    std::string _context;
    bool _markedForRemoval = false;
};

// Lists the running operations, one per line.
class IActionProgressOverlay {
public:
    using Entry = std::shared_ptr<ActionProgressEntry>;

    virtual ~IActionProgressOverlay() = default;
    // Returns the existing entry with this ID, or creates one.
    virtual Entry GetEntry(std::string_view actionID) = 0;
    virtual void Clear(std::string_view actionID) = 0;

    Entry Set(std::string_view actionID) { return GetEntry(actionID); }
    Entry Set(std::string_view actionID, float progress);
    Entry Set(std::string_view actionID, std::string context);
    Entry Set(std::string_view actionID, float progress, std::string context);
};

// Provides access to an overlay as a field, so that designers can choose which overlay an operation uses.
class AActionProgressOverlayMediator : public IActionProgressOverlay {
public:
    // If there is no overlay, returns an entry that isn't displayed.
    Entry GetEntry(std::string_view actionID) override;
    void Clear(std::string_view actionID) override;

protected:
    virtual IActionProgressOverlay* FindOverlay() const = 0;
};

template <class T>
class ActionProgressOverlayMediator : public AActionProgressOverlayMediator {
protected:
    IActionProgressOverlay* FindOverlay() const override { return Core::AGame::Service<T>(); }
};

// Functions for a mediator field that can be null.
namespace ActionProgressMediatorExtensions {

template <class... Values>
IActionProgressOverlay::Entry SafeSet(AActionProgressOverlayMediator* mediator, std::string_view actionID, Values&&... values) {
    return mediator ? mediator->Set(actionID, std::forward<Values>(values)...) : std::make_shared<ActionProgressEntry>(actionID);
}
inline void SafeClear(AActionProgressOverlayMediator* mediator, std::string_view actionID) {
    if (mediator) mediator->Clear(actionID);
}

}  // namespace ActionProgressMediatorExtensions

// Displays a long operation while it exists, regardless of how the operation ends.
class ActionProgress {
public:
    ActionProgress(AActionProgressOverlayMediator* mediator, std::string_view actionID, std::string text)
        : _entry(ActionProgressMediatorExtensions::SafeSet(mediator, actionID, std::move(text))) {}
    ~ActionProgress() { _entry->Dispose(); }
    ActionProgress(const ActionProgress&) = delete;

private:
    IActionProgressOverlay::Entry _entry;
};

}  // namespace Orvo::ActionProgressOverlay
