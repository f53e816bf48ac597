#pragma once

#include "framework/ui/Fwd.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/WindowDetail.h"

namespace Orvo::CustomUI {

// Plays an animation when a row is shown for the first time. Place it on the template of the rows.
class RowRevealTween : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RowRevealTween>& type);
    // Plays the animation. If isRevealed is true, shows its final state immediately.
    void SetRevealedData(bool isRevealed);

private:
    std::vector<Engine::Ref<Tweening::TweenAnimationController>> _revealTweenControllers;
};

// Stores which rows of a recycling list were already revealed. Place it next to the list. _resetType defines when the rows are revealed again.
class RevealingScrollerDisplayController : public View::AViewBehaviour {
public:
    enum class ResetType { EveryTime = 0, OnHide = 1, OnWindowClosed = 2, OnScreenClosed = 3 };
    static void Describe(Engine::TypeBuilder<RevealingScrollerDisplayController>& type);

    void Reveal(int index, Engine::StageObject& row);
    void ResetRevealStates() { _revealed.clear(); }

protected:
    void OnCreate() override;
    void OnHide() override;

private:
    void OnWindowState(View::WindowDetail::WindowState state);
    void OnOldScreenHidden(View::IScreenDetail& screen);

    ResetType _resetType = ResetType::OnHide;
    std::vector<bool> _revealed;
};

}  // namespace Orvo::CustomUI
