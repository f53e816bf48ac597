#pragma once

#include "framework/ui/widgets/scrolling/Carousel.h"

namespace Orvo::CustomUI {

// A carousel with two arrow buttons. Optionally it scrolls automatically while the player doesn't use it.
class APagedCarouselView : public ACarouselView {
public:
    static void Describe(Engine::TypeBuilder<APagedCarouselView>& type);
    // The index of the item in the center.
    int CurrentIndex() const;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnScrolled(float position) override;
    // Call this if the items have changed. The item at index is moved to the center.
    void OnItemsChanged(int index);

private:
    void ScrollTo(int index, float seconds);
    void UpdateArrows();
    void RestartWait();
    int LastIndex() const { return std::max(0, ItemCount() - 1); }

    Engine::Ref<Engine::Button> _leftButton;
    Engine::Ref<Engine::Button> _rightButton;
    bool _autoScrollEnabled = false;
    float _autoScrollDelay = 5;
    float _autoScrollTweenTime = 0.6f;
    bool _autoScrollWrap = true;  // continues with the first item after the last one

    bool _isAutoScrolling = false;
    double _lastActivity = 0;
};

// Receives the data that a cell must show. Implemented by a component on the template of the cells.
template <class TData>
class IDataCell {
public:
    virtual ~IDataCell() = default;
    virtual void SetData(const TData& data) = 0;
};

// A carousel whose cells show data:
//
//     class NewsCell : public Engine::Component, public IDataCell<News> { void SetData(const News& news) override; };
//     class NewsStrip : public PagedDataCarousel<News> {};
template <class TData>
class PagedDataCarousel : public APagedCarouselView {
public:
    template <class Kind>
    static void Describe(Engine::TypeBuilder<Kind>& type) {
        type.template Base<APagedCarouselView>();
    }

    const std::vector<TData>& Items() const { return _items; }
    void SetItems(std::vector<TData> items, int index = 0) {
        _items = std::move(items);
        OnItemsChanged(index);
    }

protected:
    int ItemCount() const override { return static_cast<int>(_items.size()); }
    void ShowItem(int index, Engine::StageObject& cell) override {
        if (auto* view = cell.GetComponent<IDataCell<TData>>()) view->SetData(_items[index]);
    }

private:
    std::vector<TData> _items;
};

}  // namespace Orvo::CustomUI
