#pragma once

#include "engine/ui/RectTransform.h"

namespace Orvo::View {

// Keeps its rectangle, with everything inside, clear of notches and system bars. Place it directly below the canvas.
class SafeAreaController : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SafeAreaController>& type);
    void Refresh();

protected:
    void OnCreate() override { Refresh(); }
    void OnFrame() override { Refresh(); }
    // Returns the safe area in screen pixels. Subclasses can reduce it.
    virtual Engine::Rect GetSafeArea() const;

private:
    bool _left = true, _right = true, _top = true, _bottom = true;  // the edges that follow the safe area
};

// Moves the children of its object into the safe area. Elements that are anchored to an edge of the screen keep their distance from the edge of the
// safe area. Elements that fill the screen don't move, and neither do the listed backgrounds. The object itself must fill the screen.
class SafeAreaLayout : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<SafeAreaLayout>& type);

protected:
    void OnCreate() override;
    void OnFrame() override { Refresh(); }
    virtual Engine::Rect GetSafeArea() const;

private:
    struct OriginalAnchors {
        Engine::Ref<Engine::RectTransform> element;
        Engine::Vector2 min, max;  // the original anchors
    };
    void Refresh();

    std::vector<Engine::Ref<Engine::StageObject>> _backgrounds;
    std::vector<OriginalAnchors> _originalAnchors;
    Engine::Rect _safePart{{0, 0}, {1, 1}};
};

}  // namespace Orvo::View
