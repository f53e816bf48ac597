#pragma once

#include "engine/math/Color.h"
#include "engine/objects/StageObject.h"

namespace Engine {

class Camera;

// The one light of a scene. It shines along the forward axis of its object, and brings the sky, the ground and the distance in
// which the world fades into the background of the camera. Colours may be brighter than 1. Switched off, only the sky is left.
class Sunlight : public Component {
public:
    static void Describe(TypeBuilder<Sunlight>& type);

    // Returns the light for a camera, or a default if there is none. If the camera draws only one scene, returns the light of that scene.
    static const Sunlight& Of(const Camera& camera);

    Color SunColor{2.5f, 2.05f, 1.5f};
    Color SkyColor{0.42f, 0.50f, 0.86f};
    Color GroundColor{0.16f, 0.13f, 0.26f};
    float Ambient = 0.8f;
    float Shadow = 1;  // how dark
    // Around its object: what lies farther out than this has faded, to the sides and to both ends. 0: nothing fades.
    Vector2 FadeReach{0, 0};
    float FadeWidth = 0.5f;  // as a part of that

    Vector3 Direction() const;
    Vector3 Center() const;
    bool Shines() const;

protected:
    void OnCreate() override;
    void OnDestroy() override;
};

}  // namespace Engine
