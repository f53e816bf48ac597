#pragma once

#include "engine/math/Color.h"
#include "engine/objects/StageObject.h"

namespace Engine {

// The light of a scene. The sun shines along the forward axis of the object. It also defines the light from the sky and the ground, and the distance
// at which the world fades into the camera's background. Colours can be brighter than 1. If the component is disabled, only the light from the sky
// remains.
class Sunlight : public Component {
public:
    static void Describe(TypeBuilder<Sunlight>& type);

    // Returns the light for a camera, or a default if there is none. If the camera draws only one scene, returns the light of that scene.
    static const Sunlight& Of(const Camera& camera);

    Color SunColor{2.5f, 2.05f, 1.5f};
    Color SkyColor{0.42f, 0.50f, 0.86f};
    Color GroundColor{0.16f, 0.13f, 0.26f};
    float Ambient = 0.8f;
    float Shadow = 1;  // how dark the shadow is, from 0 to 1
    // The distances from the object at which the world has faded completely, to the sides and to both ends. 0 turns fading off.
    Vector2 FadeReach{0, 0};
    float FadeWidth = 0.5f;  // the width of the zone in which the world fades, as a fraction of FadeReach

    Vector3 Direction() const;
    Vector3 Center() const;
    bool Shines() const;

protected:
    void OnCreate() override;
    void OnDestroy() override;
};

}  // namespace Engine
