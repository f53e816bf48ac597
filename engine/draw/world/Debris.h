#pragma once

#include "engine/draw/Renderer.h"
#include "engine/draw/world/Solid.h"

namespace Engine {

// Small bodies that are thrown, tumble, bounce on the ground and fade: spent casings, splinters, coins. They fly out along the
// forward axis of the object, and stay where they fell when it turns.
class Debris : public Renderer {
public:
    static void Describe(TypeBuilder<Debris>& type);

    Solid Shape;
    Ref<Mesh> Body;  // in place of the shape
    Vector3 Size{1, 1, 1};
    Vector2 Speed{1, 2};     // the least and the most
    float SpreadAngle = 20;  // degrees
    float SpinSpeed = 720;   // degrees a second at most, around each axis
    float Gravity = 9.81f;
    float Ground = 0;        // its height in the world
    float Bounce = 0.45f;    // how much of its speed it keeps
    float Dampen = 0.35f;    // how much it loses along the ground
    float Lifetime = 3;
    float FadeOut = 0.35f;   // the part of its life, at the end, over which it fades
    int MaxCount = 40;

    // As many as there is room for.
    void Throw(int count);
    void Clear() { _pieces.clear(); }
    int Count() const { return static_cast<int>(_pieces.size()); }

    struct Piece {
        Vector3 place, velocity;
        Quaternion turn;
        Vector3 spin;  // radians a second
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
