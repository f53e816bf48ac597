#pragma once

#include "framework/core/game/AServiceManager.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/ui/widgets/overlay/IActionProgressOverlay.h"

namespace Engine {
class Text;
}

namespace Orvo::ActionProgressOverlay {

// Keeps the list. Subclasses show it.
class AActionProgressOverlayService : public Core::ABaseServiceManager, public IActionProgressOverlay {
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
class TweenActionOverlay : public Core::ServiceAs<AActionProgressOverlayService, TweenActionOverlay> {
public:
    static void Describe(Engine::TypeBuilder<TweenActionOverlay>& type);

    bool CurrentState() const { return _currentState; }
    bool IsFading() const { return _showAnimation.IsPlaying() || _hideAnimation.IsPlaying(); }
    bool IsVisible() const { return _currentState || IsFading(); }
    // Done when it has faded; forced, it fades again to a state that it has already.
    Engine::Task<> SetStateAsync(bool newState, bool immediate = false, bool force = false);
    Engine::Task<> WaitForEndOfFade();

protected:
    void OnCreate() override;
    void OnEntriesChanged() override;

private:
    Tweening::TweenAnimationField& CurrentAnimation() { return _currentState ? _showAnimation : _hideAnimation; }

    Tweening::TweenAnimationField _showAnimation;
    Tweening::TweenAnimationField _hideAnimation;
    Engine::Ref<Engine::Text> _progressText;
    bool _showProgressInProduction = false;  // else it is never seen
    bool _currentState = false;
};

class TweenActionOverlayMediator : public ActionProgressOverlayMediator<TweenActionOverlay> {
public:
    static void Describe(Engine::TypeBuilder<TweenActionOverlayMediator>& type);
};

}  // namespace Orvo::ActionProgressOverlay
