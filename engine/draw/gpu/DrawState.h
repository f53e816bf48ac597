#pragma once

#include <cstdint>

namespace Engine::Gpu {

// How what is drawn meets what is there. All colours are multiplied by their opacity beforehand.
enum class Blend : std::uint8_t { None, Over, Add, Multiply };
enum class Depth : std::uint8_t { Ignore, Test, TestAndWrite };
enum class Cull : std::uint8_t { Nothing, Back, Front };

// The settings of draw calls. Only settings that differ from the previous call are sent to the GPU.
struct DrawState {
    Blend blend = Blend::None;
    Depth depth = Depth::Ignore;
    Cull cull = Cull::Nothing;  // the front of a triangle is where its corners run clockwise

    void Apply() const;
    bool operator==(const DrawState&) const = default;

    // After others have set the chip's state: the next Apply sets all of it.
    static void Forget();
};

}  // namespace Engine::Gpu
