#pragma once

#include "engine/ui/RectTransform.h"

namespace Orvo::View {

// Keeps its rectangle, and so everything inside, clear of notches and system bars. It stands directly under the canvas.
class SafeAreaController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SafeAreaController>& type);
    void Refresh();

protected:
    void OnCreate() override { Refresh(); }
    void OnFrame() override { Refresh(); }
    // In pixels of the screen. A subclass may keep more of it free.
    virtual Engine::Rect GetSafeArea() const;

private:
    bool _left = true, _right = true, _top = true, _bottom = true;  // which edges follow the safe area
};

// Moves what stands on this object into the safe area: what is tied to an edge of the screen keeps its distance from the edge of that area. What
// simply fills the screen stays, as do the named backgrounds. Its object fills the screen itself.
class SafeAreaLayout : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SafeAreaLayout>& type);

protected:
    void OnCreate() override;
    void OnFrame() override { Refresh(); }
    virtual Engine::Rect GetSafeArea() const;

private:
    struct Place {
        Engine::Ref<Engine::RectTransform> element;
        Engine::Vector2 min, max;  // its anchors where the whole screen is safe
    };
    void Refresh();

    std::vector<Engine::Ref<Engine::StageObject>> _backgrounds;
    std::vector<Place> _places;
    Engine::Rect _safePart{{0, 0}, {1, 1}};
};

}  // namespace Orvo::View
