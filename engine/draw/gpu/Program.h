#pragma once

#include "engine/draw/gpu/Device.h"
#include "engine/math/Color.h"
#include "engine/math/Vector.h"

namespace Engine::Gpu {

// A vertex and a fragment shader. The source needs no version and no precision. Attributes define their location with layout(location = N).
class Program : Resource {
public:
    Program(std::string name, std::string vertexShader, std::string fragmentShader);

    // Uses the program for all following draw calls. The first use in each context compiles it, and throws the compiler's messages if that
    // fails.
    void Use();

    // Set uniforms of the program, which must be in use. Unknown names are ignored.
    void Set(std::string_view uniform, int value);
    void Set(std::string_view uniform, float value);
    void Set(std::string_view uniform, const Vector2& value);
    void Set(std::string_view uniform, const Vector3& value);
    void Set(std::string_view uniform, const Vector4& value);
    void Set(std::string_view uniform, const Color& value);
    void Set(std::string_view uniform, const Matrix4& value);
    void Set(std::string_view uniform, std::span<const Vector4> values);

    // Returns the location of a uniform, for loops that set it very often, or -1 if there is none.
    int Find(std::string_view uniform);

private:
    void Compile();

    std::string _name, _vertexShader, _fragmentShader;
    std::vector<std::pair<std::string, int>> _uniforms;
};

}  // namespace Engine::Gpu
