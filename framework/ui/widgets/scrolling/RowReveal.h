#pragma once

#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/WindowDetail.h"

namespace Orvo::Tweening {
class TweenAnimationController;
}
namespace Orvo::View {
class IScreenDetail;
}

namespace Orvo::CustomUI {

// On the template of a list's rows: how one comes in when it is seen for the first time.
class RowRevealTween : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RowRevealTween>& type);
    // With its animation, or standing there already.
    void SetRevealedData(bool isRevealed);

private:
    std::vector<Engine::Ref<Tweening::TweenAnimationController>> _revealTweenControllers;
};

// Beside a recycling list: remembers which rows have come in, for as long as designers choose.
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
