/*
 * Keeps a row of dots in step with the current page of a ScrollSnapView or a carousel. Page
 * changes and scroll positions both end in UpdateHighlight, which moves the highlight from the old
 * dot to the new one. A click on a dot goes the other way and asks the page source to scroll; the
 * highlight then follows from the source's own signal.
 */
#include "framework/ui/widgets/scrolling/ScrollPaging.h"

#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/core/presentation/AToggleableBehaviour.h"
#include "framework/ui/widgets/scrolling/ScrollSnapView.h"

namespace Orvo::CustomUI {

void ScrollPagingDot::OnCreate() {
    if (_button) _button->Clicked.AddListener({this, &ScrollPagingDot::OnClicked});
}

void ScrollPagingDot::SetHighlighted(bool highlighted) {
    if (_isHighlightedToggle) _isHighlightedToggle->SetState(highlighted);
}

void ScrollPagingController::OnCreate() {
    if (_scroller) _scroller->ValueChanged.AddListener({this, &ScrollPagingController::OnScrolled});
    if (_pages) _pages->OnPageChanged.AddListener({this, &ScrollPagingController::UpdateHighlight});
}

// The pages of a ScrollSnapView exist now. For a carousel, the code that adds the items must call Refresh.
void ScrollPagingController::OnStart() {
    if (_pages) Refresh();
}

// Zero pages and one page both give 0, so callers can use the result as the dot count and as the
// bound for valid dot indices.
int ScrollPagingController::DotCount() const {
    int pages = _pages ? _pages->PageCount() : _scroller ? _scroller->TotalCount() : 0;
    return pages > 1 ? pages : 0;
}

void ScrollPagingController::Refresh() {
    int count = DotCount();
    _dots.UpdateActiveStates(count);
    for (int i = 0; i < count; ++i) {
        _dots[i].Initialize(i);
        _dots[i].SetHighlighted(false);
        _dots[i].Clicked.AddListener({this, &ScrollPagingController::OnDotClicked});
    }
    // All dots were just switched off, so the remembered index must be forgotten too. Otherwise
    // UpdateHighlight would see an unchanged page and return without lighting its dot.
    _highlightedIndex = -1;
    if (_pages) UpdateHighlight(_pages->CurrentPage());
    else if (_scroller) OnScrolled(_scroller->Position());
}

void ScrollPagingController::UpdateHighlight(int index) {
    int previousIndex = std::exchange(_highlightedIndex, index);
    if (previousIndex == index) return;
    int count = DotCount();
    // The old index can lie beyond the dots if pages were removed, and it is -1 after a refresh.
    if (previousIndex >= 0 && previousIndex < count) _dots[previousIndex].SetHighlighted(false);
    if (index >= 0 && index < count) _dots[index].SetHighlighted(true);
}

void ScrollPagingController::OnDotClicked(int index) {
    if (_pages) _pages->GoToPage(index, true);
    else _scroller->ScrollTo(static_cast<float>(index), 0.3f, Engine::Ease::OutQuad);
}

void ScrollPagingDot::Describe(Engine::TypeBuilder<ScrollPagingDot>& type) {
    type.Field<&ScrollPagingDot::_button>();
    type.Field<&ScrollPagingDot::_isHighlightedToggle>().Needed();
}
void ScrollPagingController::Describe(Engine::TypeBuilder<ScrollPagingController>& type) {
    type.Fields<&ScrollPagingController::_scroller, &ScrollPagingController::_pages, &ScrollPagingController::_dots>();
}

}  // namespace Orvo::CustomUI
