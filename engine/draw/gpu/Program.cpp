/*
 * Compiles pairs of shaders into programs and sets their uniforms. Use compiles when there is no
 * living program object, which is the case at first and again after a failed attempt. The Set
 * methods look up the uniform's location with Find, which asks OpenGL once per name and then
 * answers from a list. They write to the program in use, so Use must come first.
 */
#include "engine/draw/gpu/Program.h"

#include <GLES3/gl3.h>

namespace Engine::Gpu {

namespace {

// The version must be the very first line of a shader, so this text is passed as the first of the
// two source parts.
constexpr const char* Head = "#version 300 es\n"
                             "precision highp float;\n"
                             "precision highp int;\n"
                             "precision highp sampler2D;\n"
                             "precision highp sampler2DShadow;\n"
                             "precision highp usampler2D;\n";

template <auto GetLength, auto GetText>
std::string LogOf(GLuint object) {
    GLint length = 0;
    GetLength(object, GL_INFO_LOG_LENGTH, &length);
    // The length is 0 if there is no log. One character is kept even then, so that the result
    // below ends with a zero.
    std::string log(std::max(length, 1), '\0');
    GetText(object, length, nullptr, log.data());
    return log.c_str();
}

class Shader {
public:
    Shader(GLenum kind, const std::string& text) : _shader(glCreateShader(kind)) {
        const char* parts[] = {Head, text.c_str()};
        glShaderSource(_shader, 2, parts, nullptr);
        glCompileShader(_shader);
    }
    Shader(const Shader&) = delete;
    // OpenGL keeps a shader that is still attached to a program until the program is deleted too,
    // so Compile can let its shaders go at its end.
    ~Shader() { glDeleteShader(_shader); }
    operator GLuint() const { return _shader; }
    std::string Errors() const {
        GLint compiled = 0;
        glGetShaderiv(_shader, GL_COMPILE_STATUS, &compiled);
        return compiled ? "" : LogOf<glGetShaderiv, glGetShaderInfoLog>(_shader);
    }

private:
    GLuint _shader;
};

}  // namespace

Program::Program(std::string name, std::string vertexShader, std::string fragmentShader)
    : _name(std::move(name)), _vertexShader(std::move(vertexShader)), _fragmentShader(std::move(fragmentShader)) {}

void Program::Use() {
    if (!IsAlive()) Compile();
    glUseProgram(Name());
}

void Program::Compile() {
    Shader vertex(GL_VERTEX_SHADER, _vertexShader), fragment(GL_FRAGMENT_SHADER, _fragmentShader);
    Own(glCreateProgram(), [](unsigned name) { glDeleteProgram(name); });
    glAttachShader(Name(), vertex);
    glAttachShader(Name(), fragment);
    glLinkProgram(Name());
    GLint linked = 0;
    glGetProgramiv(Name(), GL_LINK_STATUS, &linked);
    // Locations are only valid for the program object they were asked from.
    _uniforms.clear();
    if (linked) return;
    // The program's log must be read before Release gives up the object.
    std::string errors = vertex.Errors() + fragment.Errors() + LogOf<glGetProgramiv, glGetProgramInfoLog>(Name());
    Release();
    throw std::runtime_error(fmt::format("The shaders of {} can't be used: {}", _name, errors));
}

int Program::Find(std::string_view uniform) {
    for (const auto& [name, place] : _uniforms) {
        if (name == uniform) return place;
    }
    std::string name(uniform);
    // A missing uniform is stored with -1 as well, which glUniform calls ignore, so it isn't
    // looked up again either.
    return _uniforms.emplace_back(name, glGetUniformLocation(Name(), name.c_str())).second;
}

void Program::Set(std::string_view uniform, int value) { glUniform1i(Find(uniform), value); }
void Program::Set(std::string_view uniform, float value) { glUniform1f(Find(uniform), value); }
void Program::Set(std::string_view uniform, const Vector2& value) { glUniform2f(Find(uniform), value.x, value.y); }
void Program::Set(std::string_view uniform, const Vector3& value) { glUniform3f(Find(uniform), value.x, value.y, value.z); }
void Program::Set(std::string_view uniform, const Vector4& value) { glUniform4f(Find(uniform), value.x, value.y, value.z, value.w); }
void Program::Set(std::string_view uniform, const Color& value) { glUniform4f(Find(uniform), value.r, value.g, value.b, value.a); }
void Program::Set(std::string_view uniform, const Matrix4& value) { glUniformMatrix4fv(Find(uniform), 1, false, &value[0].x); }
void Program::Set(std::string_view uniform, std::span<const Vector4> values) {
    if (!values.empty()) glUniform4fv(Find(uniform), static_cast<GLsizei>(values.size()), &values[0].x);
}

}  // namespace Engine::Gpu
