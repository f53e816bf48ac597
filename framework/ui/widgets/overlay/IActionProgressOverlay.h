#pragma once

#include "framework/core/events/SafeSignal.h"
#include "framework/core/game/AGame.h"

namespace Orvo::ActionProgressOverlay {

// A long operation that the player is told about. Whoever runs it disposes the entry when it has ended, by any path.
class ActionProgressEntry : public Engine::Tracked {
public:
    explicit ActionProgressEntry(std::string_view actionID) : _actionID(actionID) {}

    const std::string& ActionID() const { return _actionID; }
    float Progress() const { return _progress; }  // 0 to 1, and below 0 when nobody knows
    void SetProgress(float progress) { Set(progress, _context); }
    const std::string& Context() const { return _context; }  // what the player reads
    void SetContext(std::string context) { Set(_progress, std::move(context)); }
    void Set(float progress, std::string context);

    void Dispose();
    bool MarkedForRemoval() const { return _markedForRemoval; }
    Utils::SafeSignal<ActionProgressEntry&> OnChanged;

    std::string ToString() const;  // "Updating account info... (50%)"

private:
    std::string _actionID;
    float _progress = -1;
    std::string _context;
    bool _markedForRemoval = false;
};

// Lists the long operations that are running, one line each.
class IActionProgressOverlay {
public:
    using Entry = std::shared_ptr<ActionProgressEntry>;

    virtual ~IActionProgressOverlay() = default;
    // The one that is listed already, if there is one.
    virtual Entry GetEntry(std::string_view actionID) = 0;
    virtual void Clear(std::string_view actionID) = 0;

    Entry Set(std::string_view actionID) { return GetEntry(actionID); }
    Entry Set(std::string_view actionID, float progress);
    Entry Set(std::string_view actionID, std::string context);
    Entry Set(std::string_view actionID, float progress, std::string context);
};

// What those who run such operations have as a field, for designers to choose the overlay.
class AActionProgressOverlayMediator : public IActionProgressOverlay {
public:
    // Without an overlay, an entry that nobody lists.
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

// The same for a field that may have been left empty.
class ActionProgressMediatorExtensions {
public:
    template <class... Values>
    static IActionProgressOverlay::Entry SafeSet(AActionProgressOverlayMediator* mediator, std::string_view actionID, Values&&... values) {
        return mediator ? mediator->Set(actionID, std::forward<Values>(values)...) : std::make_shared<ActionProgressEntry>(actionID);
    }
    static void SafeClear(AActionProgressOverlayMediator* mediator, std::string_view actionID) {
        if (mediator) mediator->Clear(actionID);
    }
};

// Tells the player of a long operation for as long as this lives, however it ends.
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
