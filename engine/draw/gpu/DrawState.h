#pragma once

#include <cstdint>

namespace Engine::Gpu {

// How colours are combined with those of the target. All colours have premultiplied alpha.
enum class Blend : std::uint8_t { None, Over, Add, Multiply };
enum class Depth : std::uint8_t { Ignore, Test, TestAndWrite };
enum class Cull : std::uint8_t { Nothing, Back, Front };

// The settings of draw calls. Only settings that differ from the previous call are sent to the GPU.
struct DrawState {
    Blend blend = Blend::None;
    Depth depth = Depth::Ignore;
    Cull cull = Cull::Nothing;  // the front of a triangle is the side on which its corners are in clockwise order

    void Apply() const;
    bool operator==(const DrawState&) const = default;

    // Makes the next Apply send all settings to the GPU. Must be called after other code has changed the state of OpenGL.
    static void Forget();
};

}  // namespace Engine::Gpu
