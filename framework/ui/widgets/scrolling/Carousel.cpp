#include "framework/ui/widgets/scrolling/Carousel.h"

#include "engine/objects/Instantiate.h"
#include "engine/tween/Animate.h"
#include "engine/types/Type.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"

namespace Orvo::CustomUI {

using Engine::StageObject;

// The speed of a released finger is measured over this number of seconds.
static constexpr float MeasuredTime = 0.1f;

// All events between two frames have the same time. Those of the previous frame always count, because a long frame can divide a flick.
bool CarouselScroller::Movement::IsRecent() const {
    return Engine::Time::UnscaledNow() - time < MeasuredTime || Engine::Time::FrameCount() - frame <= 1;
}

void CarouselScroller::SetPosition(float position) {
    if (position == _position) return;
    _position = position;
    ValueChanged.Dispatch(position);
}

Engine::Tween& CarouselScroller::ScrollTo(float position, float seconds, Engine::EaseFunction ease) {
    StopScrolling();
    Engine::Tween& scroll = Engine::Animate(*this, &CarouselScroller::Position, &CarouselScroller::SetPosition, position, seconds);
    _scroll = &scroll.SetEase(ease).SetUnscaled();
    return scroll;
}

void CarouselScroller::StopScrolling() {
    if (_scroll) _scroll->Kill();
}

void CarouselScroller::SnapTo(float position) {
    float nearest = std::clamp(std::nearbyint(position), 0.0f, std::max(0.0f, _totalCount - 1.0f));
    ScrollTo(nearest, _snapTime, Engine::Ease::OutQuad);
}

float CarouselScroller::DraggedItems(const Engine::PointerEvent& event) const {
    const auto& area = Engine::RectTransform::Of(GetObject());
    const Engine::Camera* camera = Engine::Canvas::CameraOf(GetObject());
    auto now = area.ScreenToLocal(event.position, camera), before = area.ScreenToLocal(event.position - event.delta, camera);
    return now && before ? (before->x - now->x) / _itemDistance : 0;
}

// The current scroll is stopped only when a drag starts, because a tap would otherwise stop it between two items.
void CarouselScroller::OnBeginDrag(Engine::PointerEvent&) {
    StopScrolling();
    _isDragged = true;
    _dragStart = _position;
    _recentMovements.clear();
}

void CarouselScroller::OnDrag(Engine::PointerEvent& event) {
    if (!_isDragged) return;
    float draggedItems = DraggedItems(event);
    bool isBeyondEnd = (_position <= 0 && draggedItems < 0) || (_position >= _totalCount - 1 && draggedItems > 0);
    std::erase_if(_recentMovements, std::not_fn(&Movement::IsRecent));
    _recentMovements.push_back({draggedItems});
    SetPosition(_position + draggedItems * (isBeyondEnd ? 0.3f : 1));
}

void CarouselScroller::OnEndDrag(Engine::PointerEvent&) {
    if (!std::exchange(_isDragged, false)) return;
    float distance = 0;
    for (const Movement& movement : _recentMovements) distance += movement.IsRecent() ? movement.items : 0;
    // Limits the extrapolation, so that a flick moves to the next item and not further. If the player has looked at another item and flicks back, the next
    // one is where the drag began.
    float target = std::clamp(_position + distance / MeasuredTime * _throw, std::ceil(_position) - 1, std::floor(_position) + 1);
    SnapTo(std::clamp(target, std::min(_position, _dragStart - 1), std::max(_position, _dragStart + 1)));
}

// If the carousel was hidden while it was dragged, it hasn't received the end of the drag.
void CarouselScroller::OnEnable() {
    if (std::exchange(_isDragged, false)) SnapTo(_position);
}

void CarouselScroller::OnScroll(Engine::PointerEvent& event) {
    float step = event.scroll.y + event.scroll.x;
    if (step != 0) SnapTo(std::nearbyint(_position) + (step > 0 ? -1.0f : 1.0f));
}

void CarouselScroller::Describe(Engine::TypeBuilder<CarouselScroller>& type) {
    type.Fields<&CarouselScroller::_itemDistance, &CarouselScroller::_snapTime, &CarouselScroller::_throw>();
}

void ACarouselView::OnCreate() {
    if (_scroller) _scroller->ValueChanged.AddListener({this, &ACarouselView::OnScrolled});
    if (!_cellTemplate || !_cellContainer) return;
    // All cells are activated once, so that the views in them find their parent views before they are shown.
    for (int i = 0; i < std::ceil(1 / _cellInterval) + 1; ++i) {
        _cells.push_back({-1, &Engine::Instantiate(*_cellTemplate, _cellContainer.Get())});
        _cells.back().object->SetActive(false);
    }
}

// The cells are reused in a ring, so that an item always gets the same cell.
void ACarouselView::UpdatePosition(float position) {
    _position = position;
    // Ignores touches while the items move, because another item may arrive under the finger.
    auto* canvasGroup = _cellContainer ? _cellContainer->GetComponent<Engine::CanvasGroup>() : nullptr;
    if (canvasGroup) canvasGroup->SetBlocksRaycasts(position == std::nearbyint(position));
    int count = static_cast<int>(_cells.size());
    int first = static_cast<int>(std::ceil(position - 0.5f / _cellInterval));
    for (int index = first; index < first + count; ++index) {
        Cell& cell = _cells[(index % count + count) % count];
        float place = 0.5f + (static_cast<float>(index) - position) * _cellInterval;
        if (!cell.object) continue;
        bool isVisible = index >= 0 && index < ItemCount() && place <= 1;
        cell.object->SetActive(isVisible);
        if (!isVisible) continue;
        if (cell.index != index) Show(cell, index);
        if (auto* view = cell.object->GetComponent<ICarouselCell>()) view->UpdatePosition(place);
    }
}

void ACarouselView::Show(Cell& cell, int index) {
    cell.index = index;
    ShowItem(index, *cell.object);
}

void ACarouselView::RefreshCells() {
    for (Cell& cell : _cells) cell.index = -1;
    UpdatePosition(_position);
}

StageObject* ACarouselView::CellOf(int index) const {
    for (const Cell& cell : _cells) {
        if (cell.index == index && cell.object && cell.object->IsActive()) return cell.object.Get();
    }
    return nullptr;
}

void ACarouselView::Describe(Engine::TypeBuilder<ACarouselView>& type) {
    type.Field<&ACarouselView::_scroller>().Needed();
    type.Field<&ACarouselView::_cellTemplate>().Needed();
    type.Field<&ACarouselView::_cellContainer>().Needed();
    type.Field<&ACarouselView::_cellInterval>();
}

}  // namespace Orvo::CustomUI
