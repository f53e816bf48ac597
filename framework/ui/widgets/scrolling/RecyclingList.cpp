/*
 * Shows a list of rows with objects for the visible part only. Reload asks the source for the row
 * sizes, computes where each row starts and resizes the content. After that, OnLateFrame looks for
 * a changed offset or view size, and ShowVisibleRows moves the objects of hidden rows to _spare,
 * from which ShowRow takes them for the rows that appear. Offsets count from the start of the list
 * in both directions.
 */
#include "framework/ui/widgets/scrolling/RecyclingList.h"

#include "engine/content/AssetReview.h"
#include "engine/objects/Instantiate.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/LayoutElement.h"
#include "framework/ui/widgets/scrolling/RowReveal.h"

namespace Orvo::CustomUI {

using Engine::Axis;
using Engine::RectTransform;
using Engine::StageObject;
using Engine::Vector2;

static const Engine::NeedsComponent<RecyclingList, Engine::ScrollRect> listNeedsScroller;

void RecyclingList::OnCreate() {
    // If the template is an object in the scene, it isn't shown as a row.
    if (_template && _template->GetScene()) _template->SetActive(false);
}

void RecyclingList::SetSource(IRecyclingListSource* source) {
    _source = source;
    Reload(0);
}

// Makes the next OnLateFrame show the rows again even if nothing has moved, because -1 is not an
// offset within the list.
void RecyclingList::OnEnable() { _shownOffset = -1; }

void RecyclingList::OnLateFrame() {
    if (_source && (Offset() != _shownOffset || ViewSize() != _shownSize)) ShowVisibleRows();
}

float RecyclingList::ViewSize() const { return Scroller().Viewport().Size()[static_cast<int>(Direction())]; }

float RecyclingList::Offset() const {
    float fraction = Scroller().NormalizedPosition(Direction());
    // The normalized vertical position is 1 at the top, so it is reversed. With content of 1000 in
    // a view of 400, a vertical position of 0.75 gives 600 * 0.25 = 150.
    return std::max(0.0f, ContentSize() - ViewSize()) * (Direction() == Axis::Vertical ? 1 - fraction : fraction);
}

void RecyclingList::SetOffset(float offset) {
    float hidden = ContentSize() - ViewSize();
    // Content that fits into the view stays at its start.
    float fraction = hidden > 0 ? std::clamp(offset / hidden, 0.0f, 1.0f) : 0;
    Scroller().SetNormalizedPosition(Direction(), Direction() == Axis::Vertical ? 1 - fraction : fraction);
}

// The position is a fraction of the hidden length; without it, the list keeps its offset as far as
// the new length allows.
void RecyclingList::Reload(std::optional<float> position) {
    RectTransform* content = Scroller().Content();
    if (!_source || !content) return;
    // A running jump would go on towards an offset computed for the old rows.
    if (_jump) _jump->Kill();
    // Must be read before _starts changes, because the offset depends on the length of the
    // content.
    float previousOffset = Offset();

    int axis = static_cast<int>(Direction());
    float defaultSize = _template ? RectTransform::Of(*_template).Size()[axis] : 0, end = _padding;
    int count = _source->RowCount();
    _starts.clear();
    for (int i = 0; i < count; ++i) {
        _starts.push_back(end);
        end += _source->RowSize(i).value_or(defaultSize) + _spacing;
    }
    // The extra last entry is the length of the content. Two rows of 100 with a spacing of 10 and
    // a padding of 20 give 20, 130 and 250.
    _starts.push_back(count > 0 ? end - _spacing + _padding : 0);

    Vector2 start = Direction() == Axis::Vertical ? Vector2(0, 1) : Vector2(0, 0), size(0, 0);
    size[axis] = ContentSize();
    content->SetPivot(start);
    content->SetPlace(start, Direction() == Axis::Vertical ? Vector2(1, 1) : Vector2(0, 1), size);
    // Lets a surrounding layout adapt to the height of the list.
    if (auto* layoutElement = content->GetComponent<Engine::LayoutElement>()) layoutElement->SetPreferredSize(Direction(), ContentSize());
    Scroller().StopMovement();
    SetOffset(position ? *position * (ContentSize() - ViewSize()) : previousOffset);

    // All objects become spare, so that even rows with the same index are requested from the
    // source again.
    for (Row& row : _rows) _spare.push_back(row.object);
    _rows.clear();
    ++_reloads;
    ShowVisibleRows();
}

void RecyclingList::RefreshRows() {
    // Uses an index, because the source may reload the list in ShowRow, which would invalidate
    // iterators.
    for (std::size_t i = 0; i < _rows.size(); ++i) {
        if (_source && _rows[i].object) _source->ShowRow(_rows[i].index, *_rows[i].object);
    }
}

void RecyclingList::ShowVisibleRows() {
    _shownOffset = Offset();
    _shownSize = ViewSize();
    if (!_template || _starts.empty()) return;
    int count = static_cast<int>(_starts.size()) - 1;
    // Returns the index of the first row that starts after the position, or the row count if there
    // is none. With starts at 0, 100, 200 and 300, offset 150 and view size 100, first is 2 - 1 =
    // 1 and last is 3, so rows 1 and 2 are shown.
    auto firstAfter = [&](float position) {
        return static_cast<int>(std::upper_bound(_starts.begin(), _starts.end() - 1, position) - _starts.begin());
    };
    constexpr float Touch = 0.5f;  // a row is shown only if more than this length of it is visible
    int first = std::max(0, firstAfter(_shownOffset + Touch) - 1), last = std::min(count, firstAfter(_shownOffset + _shownSize - Touch));

    std::erase_if(_rows, [&](const Row& row) {
        if (row.object && row.index >= first && row.index < last) return false;
        // A row whose object was destroyed is dropped and gets a new object if it is visible.
        if (row.object) _spare.push_back(row.object);
        return true;
    });
    for (int i = first, reloads = _reloads; i < last; ++i) {
        if (!ActiveRow(i)) ShowRow(i);
        if (reloads != _reloads) return;  // the source has reloaded the list, which has already shown the new rows
    }
    // Done last, so that an object reused in this update isn't switched off and on again.
    for (const auto& spare : _spare) {
        if (spare) spare->SetActive(false);
    }
}

void RecyclingList::ShowRow(int index) {
    while (!_spare.empty() && !_spare.back()) _spare.pop_back();
    StageObject* row = nullptr;
    if (_spare.empty()) {
        row = &Engine::Instantiate(*_template, &Scroller().Content()->GetObject());
    } else {
        row = _spare.back().Get();
        _spare.pop_back();
    }
    // Registered before the source is called, so that a reload from there finds this object and
    // can reuse it.
    _rows.push_back({index, row});
    Place(*row, index);
    row->SetActive(true);
    _source->ShowRow(index, *row);
    if (auto* reveal = GetComponent<RevealingScrollerDisplayController>()) reveal->Reveal(index, *row);
}

float RecyclingList::RowEnd(int index) const {
    bool isLast = index + 2 == std::ssize(_starts);
    // With the starts 20, 130 and 250 from above, row 0 ends at 130 - 10 = 120 and row 1 at 250 -
    // 20 = 230.
    return _starts[index + 1] - (isLast ? _padding : _spacing);
}

void RecyclingList::Place(StageObject& row, int index) const {
    float size = RowEnd(index) - RowStart(index);
    RectTransform& transform = RectTransform::Of(row);
    if (Direction() == Axis::Vertical) {
        transform.SetPivot({0.5f, 1});
        transform.SetPlace({0.5f, 1}, {0.5f, 1}, {transform.Size().x, size});
        // Negative, because y points upwards while the rows go down from the top.
        transform.SetAnchoredPosition({0, -_starts[index]});
    } else {
        transform.SetPivot({0, 0.5f});
        transform.SetPlace({0, 0.5f}, {0, 0.5f}, {size, transform.Size().y});
        transform.SetAnchoredPosition({_starts[index], 0});
    }
}

void RecyclingList::JumpTo(int index, float seconds, float position) {
    if (index < 0 || index + 1 >= std::ssize(_starts)) return;
    // Position 0 puts the row at the start of the view, 1 at its end and 0.5 in the middle.
    ScrollTo(std::lerp(_starts[index] - _padding, RowEnd(index) + _padding - ViewSize(), position), seconds);
}

Engine::Task<bool> RecyclingList::ScrollTo(float offset, float seconds) {
    Scroller().StopMovement();
    if (_jump) _jump->Kill();
    if (seconds <= 0) {
        SetOffset(offset);
        // Doesn't wait for OnLateFrame, so that ActiveRow can find the new rows at once.
        ShowVisibleRows();
        co_return true;
    }
    // SetOffset also clamps, but with a target beyond the end the list would arrive early and
    // stand still for the rest of the time.
    float target = std::clamp(offset, 0.0f, std::max(0.0f, ContentSize() - ViewSize()));
    Engine::Tween& jump =
        Engine::Animate(*this, &RecyclingList::Offset, &RecyclingList::SetOffset, target, seconds).SetEase(Engine::Ease::InOutQuad).SetUnscaled();
    _jump = &jump;
    co_await jump.Ended();
    co_return jump.IsComplete();  // its memory is valid until the next update of all tweens
}

StageObject* RecyclingList::ActiveRow(int index) const {
    auto row = std::ranges::find(_rows, index, &Row::index);
    return row == _rows.end() ? nullptr : row->object.Get();
}

void RecyclingList::Describe(Engine::TypeBuilder<RecyclingList>& type) {
    type.Field<&RecyclingList::_template>().Needed();
    type.Fields<&RecyclingList::_spacing, &RecyclingList::_padding>();
}

}  // namespace Orvo::CustomUI
