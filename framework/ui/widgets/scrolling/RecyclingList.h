#pragma once

#include "engine/callbacks/Signal.h"
#include "engine/tween/Tween.h"
#include "engine/ui/ScrollRect.h"

namespace Orvo::CustomUI {

// What a recycling list shows: so many rows, and how each one looks.
class IRecyclingListSource {
public:
    virtual ~IRecyclingListSource() = default;
    virtual int RowCount() const = 0;
    // Along the way that the list scrolls. Nothing for that of the template.
    virtual std::optional<float> RowSize(int /*index*/) const { return std::nullopt; }
    // The object is a copy of the template, which may have shown another row before.
    virtual void ShowRow(int index, Engine::StageObject& row) = 0;
};

// A list of any length that only has the rows which can be seen: one that leaves the view comes back as the next at its
// other end. It stands on the object of a scroll rect, and its rows under that one's content.
//
//     _list->SetSource(this);
//     _list->JumpTo(newest, 0.5f);
class RecyclingList : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<RecyclingList>& type);

    void SetSource(IRecyclingListSource* source);
    // When there are other rows, or other sizes. With the place to show: 0 for the start, 1 for the end.
    void Reload(std::optional<float> position = {});
    // When the same rows look different.
    void RefreshRows();

    // Puts a row at the start of the view, or as near to it as the list goes.
    void JumpTo(int index, float seconds = 0);
    // So far from the list's start, or as near to it as the list goes.
    void ScrollTo(float offset);
    // How far the view has gone from there.
    float Offset() const;
    float RowStart(int index) const { return _starts[index]; }
    float RowEnd(int index) const;
    float ViewSize() const;
    float ContentSize() const { return _starts.empty() ? 0 : _starts.back(); }
    // None while it can't be seen.
    Engine::StageObject* ActiveRow(int index) const;
    template <class T>
    T* ActiveRow(int index) const {
        Engine::StageObject* row = ActiveRow(index);
        return row ? row->GetComponent<T>() : nullptr;
    }
    Engine::StageObject* Template() const { return _template.Get(); }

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
    Engine::Axis Direction() const {
        return Scroller().Scrolls(Engine::Axis::Horizontal) ? Engine::Axis::Horizontal : Engine::Axis::Vertical;
    }
    void SetOffset(float offset);
    void ShowVisibleRows();
    void ShowRow(int index);
    void Place(Engine::StageObject& row, int index) const;

    Engine::Ref<Engine::StageObject> _template;
    float _spacing = 0;
    float _padding = 0;  // at either end

    Engine::Ref<IRecyclingListSource> _source;
    std::vector<float> _starts;  // of each row, and the end of the list
    std::vector<Row> _rows;      // those that can be seen
    std::vector<Engine::Ref<Engine::StageObject>> _spare;
    float _shownOffset = -1, _shownSize = -1;
    Engine::Ref<Engine::Tween> _jump;
};

}  // namespace Orvo::CustomUI
