#pragma once

#include "engine/draw/Renderer.h"
#include "engine/draw/world/Solid.h"

namespace Engine {

// Small objects that fly, tumble, bounce on the ground and fade, such as casings, splinters or coins. They start along the forward axis of the
// object. Later movements of the object don't affect them.
class Debris : public Renderer {
public:
    static void Describe(TypeBuilder<Debris>& type);

    Solid Shape;
    Ref<Mesh> Body;  // the mesh of the pieces; if null, Shape is used
    Vector3 Size{1, 1, 1};
    Vector2 Speed{1, 2};     // the minimum and the maximum speed of a new piece, in world units per second
    float SpreadAngle = 20;  // the maximum angle in degrees between the direction of a piece and the forward axis of the object
    float SpinSpeed = 720;   // the maximum speed of the rotation about each axis, in degrees per second
    float Gravity = 9.81f;
    float Ground = 0;      // the height of the ground in the world
    float Bounce = 0.45f;  // the share of the speed that is kept after a bounce
    float Dampen = 0.35f;  // the share of the horizontal speed that is lost in a bounce
    float Lifetime = 3;
    float FadeOut = 0.35f;  // the share of the lifetime, at its end, during which a piece fades out
    int MaxCount = 40;

    // Throws up to count pieces, at most until MaxCount is reached.
    void Throw(int count);
    void Clear() { _pieces.clear(); }
    int Count() const { return static_cast<int>(_pieces.size()); }

    struct Piece {
        Vector3 place, velocity;
        Quaternion turn;
        Vector3 spin;  // the speed of the rotation about each axis, in radians per second
        float age = 0;
    };
    const std::vector<Piece>& Pieces() const { return _pieces; }
    Matrix4 ToWorld(const Piece& piece) const;
    float OpacityOf(const Piece& piece) const;
    const Mesh* GetMesh() const { return Body ? Body.Get() : Shape.GetMesh(); }

protected:
    void OnEnable() override;
    void OnDisable() override;
    void OnFrame() override;

private:
    void Bump(Piece& piece) const;
    float Chance(float from, float to);

    std::vector<Piece> _pieces;
    std::uint32_t _random = 0x2545f491;
};

}  // namespace Engine
