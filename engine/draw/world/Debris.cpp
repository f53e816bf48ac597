/*
 * Simulates loose pieces on the CPU, in world space. Throw appends them to _pieces, and OnFrame
 * then moves, turns, bounces and ages them until they reach Lifetime. ToWorld and OpacityOf derive
 * the matrix and opacity of a piece from that state and change nothing.
 */
#include "engine/draw/world/Debris.h"

#include "engine/Time.h"
#include "engine/draw/Mesh.h"
#include "engine/draw/world/Bodies.h"
#include "engine/types/Type.h"

namespace Engine {

void Debris::OnEnable() { Bodies::Join(*this); }

void Debris::OnDisable() {
    Bodies::Part(*this);
    Clear();
}

// Uses a random generator of its own, because effects must not change the course of the game.
float Debris::Chance(float from, float to) {
    // The state must never be 0, because these shifts would then yield 0 forever. They turn no
    // other value into 0, so a nonzero seed is enough.
    _random ^= _random << 13;
    _random ^= _random >> 17;
    _random ^= _random << 5;
    return from + (to - from) * static_cast<float>(_random >> 8) / static_cast<float>(1 << 24);
}

void Debris::Throw(int count) {
    constexpr float Turn = glm::two_pi<float>();
    const Transform& transform = GetTransform();
    // With 35 of 40 pieces alive, a count of 10 adds 5. A limit of zero or less adds none.
    for (int i = std::min(count, MaxCount - Count()); i > 0; --i) {
        // The square root spreads the pieces evenly over the cone instead of crowding them at its
        // axis: a draw of 0.25 gives half of SpreadAngle.
        float around = Chance(0, Turn), lean = glm::radians(SpreadAngle) * std::sqrt(Chance(0, 1)), spin = glm::radians(SpinSpeed);
        Vector3 direction(std::cos(around) * std::sin(lean), std::sin(around) * std::sin(lean), std::cos(lean));
        _pieces.push_back({.place = transform.Position(),
                           .velocity = transform.TransformDirection(direction) * Chance(Speed.x, Speed.y),
                           .turn = Quaternion(Vector3(Chance(0, Turn), Chance(0, Turn), Chance(0, Turn))),
                           .spin = {Chance(-spin, spin), Chance(-spin, spin), Chance(-spin, spin)}});
    }
}

void Debris::OnFrame() {
    auto seconds = static_cast<float>(Time::Delta());
    for (Piece& piece : _pieces) {
        piece.age += seconds;
        piece.velocity.y -= Gravity * seconds;
        piece.place += piece.velocity * seconds;
        piece.turn = glm::normalize(Quaternion(piece.spin * seconds) * piece.turn);
        // Comes after the move, so that no piece ends the frame below its resting height.
        Bump(piece);
    }
    std::erase_if(_pieces, [&](const Piece& piece) { return piece.age >= Lifetime; });
}

void Debris::Bump(Piece& piece) const {
    float lowest = Ground + std::min({Size.x, Size.y, Size.z}) * 0.5f;
    if (piece.place.y > lowest || piece.velocity.y > 0) return;
    piece.place.y = lowest;
    // With the default values, a velocity of (2, -4, 0) becomes (1.3, 1.8, 0).
    piece.velocity *= Vector3(1 - Dampen, -Bounce, 1 - Dampen);
    piece.spin *= 1 - Dampen;
    constexpr float Resting = 0.15f;
    // Ends the ever smaller bounces. Gravity brings a resting piece back here, so Dampen also
    // wears down its sliding.
    if (piece.velocity.y > Resting) return;
    piece.velocity.y = 0;
    piece.spin = Vector3(0);
}

Matrix4 Debris::ToWorld(const Piece& piece) const {
    Matrix4 matrix = glm::mat4_cast(piece.turn);
    // Scales the columns, so Size applies along the piece's own axes, before the rotation.
    for (int axis = 0; axis < 3; ++axis) matrix[axis] *= Size[axis];
    matrix[3] = Vector4(piece.place, 1);
    return matrix;
}

float Debris::OpacityOf(const Piece& piece) const {
    // With a Lifetime of 3 and a FadeOut of 0.35, an age of 2.475 leaves 0.175 of the life and
    // gives an opacity of 0.5.
    float left = 1 - piece.age / Lifetime;
    return FadeOut > 0 ? std::clamp(left / FadeOut, 0.0f, 1.0f) : 1;
}

void Debris::Describe(TypeBuilder<Debris>& type) {
    type.Base<Renderer>();
    type.Field<&Debris::Shape>();
    type.Field("mesh", &Debris::Body);
    type.Fields<&Debris::Size, &Debris::Speed, &Debris::SpreadAngle, &Debris::SpinSpeed, &Debris::Gravity, &Debris::Ground, &Debris::Bounce,
                &Debris::Dampen, &Debris::Lifetime, &Debris::FadeOut, &Debris::MaxCount>();
}

}  // namespace Engine
