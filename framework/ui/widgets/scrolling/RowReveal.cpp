/*
 * Remembers which rows of a list were already shown and plays a row's reveal animation on its
 * first showing. Reveal looks up the flag of the row's index, passes it to the tween component on
 * the row object, then updates the flag. The flags belong to indices, not to row objects, so a
 * reused object gets the right treatment for whichever row it shows. Depending on _resetType, one
 * of three events clears them.
 */
#include "framework/ui/widgets/scrolling/RowReveal.h"

#include "engine/types/Type.h"
#include "framework/core/presentation/tweens/ATweenAnimationPlayer.h"
#include "framework/ui/screen/ScreenManager.h"
#include "framework/ui/window/BaseWindowController.h"

namespace Orvo::CustomUI {

using List = RevealingScrollerDisplayController;

void RowRevealTween::SetRevealedData(bool isRevealed) {
    for (const auto& animation : _revealTweenControllers) {
        if (!animation) continue;
        animation->Play();
        if (isRevealed) animation->Complete();
    }
}

void List::OnCreate() {
    AViewBehaviour::OnCreate();
    auto* window = GetObject().GetComponentInParent<View::BaseWindowController>();
    auto* screens = Core::AGame::Service<View::ScreenManager>();
    if (_resetType == ResetType::OnWindowClosed && window) window->WindowStateChanged.AddListener({this, &List::OnWindowState});
    if (_resetType == ResetType::OnScreenClosed && screens) screens->OnOldScreenHiddenSignal.AddListener({this, &List::OnOldScreenHidden});
}

void List::OnHide() {
    if (_resetType == ResetType::OnHide) ResetRevealStates();
    AViewBehaviour::OnHide();
}

void List::OnWindowState(View::WindowDetail::WindowState state) {
    using State = View::WindowDetail::WindowState;
    if (state == State::Closed || state == State::Pooled) ResetRevealStates();
}

void List::OnOldScreenHidden(View::IScreenDetail& screen) {
    // The null check matters because a screen without a loaded scene would otherwise match an
    // object that has no scene either.
    if (screen.LoadedScene() && screen.LoadedScene() == GetObject().GetScene()) ResetRevealStates();
}

void List::Reveal(int index, Engine::StageObject& row) {
    // Grows on demand, and new entries are false: if row 5 comes first, rows 0 to 4 still count as
    // unrevealed.
    if (index >= std::ssize(_revealed)) _revealed.resize(index + 1);
    if (auto* tween = row.GetComponent<RowRevealTween>()) tween->SetRevealedData(_revealed[index]);
    _revealed[index] = _resetType != ResetType::EveryTime;
}

void RowRevealTween::Describe(Engine::TypeBuilder<RowRevealTween>& type) { type.Field<&RowRevealTween::_revealTweenControllers>(); }
void List::Describe(Engine::TypeBuilder<List>& type) {
    type.Base<AViewBehaviour>();
    type.Field<&List::_resetType>();
}

}  // namespace Orvo::CustomUI
