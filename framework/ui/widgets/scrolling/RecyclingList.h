#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/tasks/Task.h"
#include "engine/tween/Tween.h"
#include "engine/ui/ScrollRect.h"

namespace Orvo::CustomUI {

// Provides the rows of a recycling list.
class IRecyclingListSource {
public:
    virtual ~IRecyclingListSource() = default;
    virtual int RowCount() const = 0;
    // Returns the size in the scroll direction, or nullopt for the size of the template.
    virtual std::optional<float> RowSize(int /*index*/) const { return std::nullopt; }
    // Shows the content of the row at the index. row is an instance of the template that may have shown another row before.
    virtual void ShowRow(int index, Engine::StageObject& row) = 0;
};

// A list that creates only the visible rows and reuses them while scrolling. Place it on the object of a ScrollRect; its rows are created below the
// content of that ScrollRect.
//
//     _list->SetSource(this);
//     _list->JumpTo(newest, 0.5f);
class RecyclingList : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RecyclingList>& type);

    void SetSource(IRecyclingListSource* source);
    // Call this if the number or the sizes of the rows have changed. position is the new scroll position from 0 (start) to 1 (end). If it is empty,
    // the current position is kept.
    void Reload(std::optional<float> position = {});
    // Call this if only the content of the rows has changed.
    void RefreshRows();

    // Scrolls a row to a position in the view, as far as the list allows. 0 is the start of the view, 0.5 its middle and 1 its end.
    void JumpTo(int index, float seconds = 0, float position = 0);
    // Scrolls to a distance from the start, as far as the list allows. Returns true on arrival, and false if other code scrolls or reloads the list
    // before.
    Engine::Task<bool> ScrollTo(float offset, float seconds = 0);
    // Returns the scrolled distance from the start.
    float Offset() const;
    float RowStart(int index) const { return _starts[index]; }
    float RowEnd(int index) const;
    float ViewSize() const;
    float ContentSize() const { return _starts.empty() ? 0 : _starts.back(); }
    // Returns the object that shows the row, or null if the row isn't visible.
    Engine::StageObject* ActiveRow(int index) const;
    template <class T>
    T* ActiveRow(int index) const {
        Engine::StageObject* row = ActiveRow(index);
        return row ? row->GetComponent<T>() : nullptr;
    }
    Engine::StageObject* Template() const { return _template.Get(); }
    Engine::Axis Direction() const { return Scroller().Scrolls(Engine::Axis::Horizontal) ? Engine::Axis::Horizontal : Engine::Axis::Vertical; }

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnLateFrame() override;

private:
    struct Row {
        int index;
        Engine::Ref<Engine::StageObject> object;
    };
    Engine::ScrollRect& Scroller() const { return *GetComponent<Engine::ScrollRect>(); }
    void SetOffset(float offset);
    void ShowVisibleRows();
    void ShowRow(int index);
    void Place(Engine::StageObject& row, int index) const;

    Engine::Ref<Engine::StageObject> _template;
    float _spacing = 0;
    float _padding = 0;  // empty space before the first row and after the last row

    Engine::Ref<IRecyclingListSource> _source;
    std::vector<float> _starts;  // positions where the rows start; the last entry is the end of the list
    std::vector<Row> _rows;      // the visible rows
    std::vector<Engine::Ref<Engine::StageObject>> _spare;
    float _shownOffset = -1, _shownSize = -1;
    int _reloads = 0;
    Engine::Ref<Engine::Tween> _jump;
};

}  // namespace Orvo::CustomUI
