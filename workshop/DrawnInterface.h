#pragma once

#include <vector>

#include "engine/draw/Painter.h"
#include "engine/ui/Graphic.h"

namespace App {

// The visible elements of the interface in the order in which they are drawn, lowest first, without particles. Calculates where they are opaque without drawing
// them, so it is fast and doesn't depend on the graphics driver.
class DrawnInterface {
public:
    struct Element {
        const Engine::Graphic* graphic;
        Engine::Painting painting;  // in pixels of the screen, from the lower left corner
        Engine::Rect bounds;        // the bounds of the painting
        Engine::Rect area;          // the same without the parts that masks hide
        Engine::Rect window;        // the part of the screen in which masks show the element

        // Returns the opacity at a point of the screen, from 0 to 1.
        float OpacityAt(const Engine::Vector2& point) const;
    };

    DrawnInterface();
    // Draws only this object and those below it, even if it is a template.
    explicit DrawnInterface(const Engine::StageObject& root);
    const std::vector<Element>& Elements() const { return _elements; }
    // Removes all elements except for this one and those that contain it.
    void KeepOnly(const Engine::StageObject& element);

private:
    void Add(const Engine::StageObject& object, const Engine::Camera* camera, float alpha, Engine::Rect window);

    std::vector<Element> _elements;
};

}  // namespace App
