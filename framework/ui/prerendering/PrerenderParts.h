#pragma once

#include "engine/math/Bounds.h"
#include "engine/objects/StageObject.h"
#include "framework/core/events/SignalWithEOF.h"

namespace Orvo::Render {

// How large an object is for those who make room for it, such as its picture on a card, whatever else it consists of. It is a box in
// the object's own space.
class BoundsProvider : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<BoundsProvider>& type);

    Engine::Bounds LocalBounds() const { return Engine::Bounds::Around(_center, _size); }
    void SetLocalBounds(const Engine::Bounds& bounds);
    // The upright box in the world around it: the one that was set as long as the object stands there, however it is turned.
    Engine::Bounds GetBounds() const;
    void SetBounds(const Engine::Bounds& bounds);
    // Takes the size of all that is to be seen of the object, particles and trails aside.
    void AutoDetectBounds();

    Core::SignalWithEOF<> BoundsChangedSignal;

private:
    struct Stated {
        Engine::Bounds bounds;
        Engine::Matrix4 place;
    };
    void Set(const Engine::Bounds& local, std::optional<Stated> stated);

    Engine::Vector3 _center{0, 0, 0};
    Engine::Vector3 _size{1, 1, 1};
    std::optional<Stated> _stated;
};

// Names the parts of a figure that are missing in its picture, such as its shadow.
class ObjectPrerenderDisabler : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ObjectPrerenderDisabler>& type);

    bool Hides(const Engine::StageObject& part) const;

private:
    std::vector<Engine::Ref<Engine::StageObject>> _objectsToDisablePrerendering;
};

}  // namespace Orvo::Render
