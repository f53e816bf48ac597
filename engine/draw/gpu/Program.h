#pragma once

#include "engine/draw/gpu/Device.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace Engine::Gpu {

// A pair of shaders. Their texts need no version and no precision; attributes say their place by layout(location = N).
class Program : Resource {
public:
    Program(std::string name, std::string vertexShader, std::string fragmentShader);

    // Uses the program for all following draw calls. The first use in each context compiles it, and throws the compiler's messages if that
    // fails.
    void Use();

    // While it is in use. A name that the shaders don't know does nothing.
    void Set(std::string_view uniform, int value);
    void Set(std::string_view uniform, float value);
    void Set(std::string_view uniform, const Vector2& value);
    void Set(std::string_view uniform, const Vector3& value);
    void Set(std::string_view uniform, const Vector4& value);
    void Set(std::string_view uniform, const Color& value);
    void Set(std::string_view uniform, const Matrix4& value);
    void Set(std::string_view uniform, std::span<const Vector4> values);
    void Set(std::string_view uniform, std::span<const Matrix4> values);

    // The place of a uniform, for a loop that sets it a thousand times; -1 where there is none.
    int Find(std::string_view uniform);

private:
    void Compile();

    std::string _name, _vertexShader, _fragmentShader;
    std::vector<std::pair<std::string, int>> _uniforms;
};

}  // namespace Engine::Gpu
