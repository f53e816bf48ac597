#pragma once

#include "framework/ui/widgets/scrolling/Carousel.h"

namespace Engine {
class Button;
}

namespace Orvo::CustomUI {

// A carousel that the player pages through with two arrows, and that goes on by itself while he does nothing.
class APagedCarouselView : public ACarouselView {
public:
    static void Describe(Engine::TypeBuilder<APagedCarouselView>& type);
    // The one in the middle.
    int CurrentIndex() const;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnFrame() override;
    void OnScrolled(float position) override;
    // There are others now, of which this one comes to the middle.
    void OnItemsChanged(int index);

private:
    void ScrollTo(int index, float seconds);
    void UpdateArrows();
    void WaitAnew();
    int LastIndex() const { return std::max(0, ItemCount() - 1); }

    Engine::Ref<Engine::Button> _leftButton;
    Engine::Ref<Engine::Button> _rightButton;
    bool _autoScrollEnabled = false;
    float _autoScrollDelay = 5;
    float _autoScrollTweenTime = 0.6f;
    bool _autoScrollWrap = true;  // from the last to the first

    bool _isAutoScrolling = false;
    double _lastActivity = 0;
};

// What stands on the template of its cells.
template <class TData>
class IDataCell {
public:
    virtual ~IDataCell() = default;
    virtual void SetData(const TData& data) = 0;
};

// Each cell has data of its own:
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
