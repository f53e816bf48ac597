#pragma once

#include "engine/draw/gpu/Texture.h"

namespace Engine::Gpu {

struct TargetOptions {
    std::optional<Format> color = Format::Color;
    bool depth = false;         // a depth buffer that is only used while drawing
    bool depthTexture = false;  // a depth texture that can be read afterwards, for example for shadows
    int samples = 1;            // samples per pixel, for smooth edges

    bool operator==(const TargetOptions&) const = default;
};

// A render target: a texture in the GPU's memory, or the window.
class Target {
public:
    // Returns the window of the program as a target. Its lower left corner is (0, 0), and it has no depth buffer.
    static Target& Window();

    explicit Target(const TargetOptions& options = {}) : _options(options) {}

    // Sets the size in pixels. If it differs from the current size, the content is lost.
    void SetSize(int width, int height);
    int Width() const { return _width; }
    int Height() const { return _height; }
    Vector2 Size() const { return {_width, _height}; }

    // Makes this target the current one, so that all following draw calls draw to its whole area. Returns true if the target's texture was just
    // created, so that its content is undefined. This also happens after a loss of the graphics context.
    bool Begin();
    bool IsAlive() const { return _isWindow || _frame.IsAlive(); }
    // Returns how often Begin was called.
    std::uint64_t DrawCount() const { return _drawCount; }
    // Clear fills the target with a colour and resets its depth. ClearDepth only resets the depth. The target must be the current one.
    void Clear(const Engine::Color& color);
    void ClearDepth();
    // Clears the target when the next drawing begins. If other targets are drawn before, a phone needn't write the cleared pixels to its memory and read
    // them again.
    void ClearAtBegin(const Engine::Color& color) { _nextBackground = color; }

    // Returns the texture that was drawn, to be shown elsewhere. With several samples, the next drawing must begin with Clear.
    const Texture& Picture();
    const Texture& DepthPicture() const { return _depth; }
    Surface Read();
    // Copies the texture that was drawn, without reading it from the GPU.
    void CopyTo(Texture& copy);

private:
    class Part : public Resource {
    public:
        using Resource::Own;
    };
    void Make();
    void MakeSampled();

    TargetOptions _options;
    int _width = 0;
    int _height = 0;
    std::uint64_t _drawCount = 0;
    bool _isWindow = false;
    Texture _color, _depth;
    Part _frame;  // the framebuffer of the colour and depth textures
    // The first two are only used with several samples per pixel, which are later combined into the colour texture.
    Part _sampledFrame, _sampledColor, _depthBuffer;
    bool _needsResolve = false;
    std::optional<Engine::Color> _nextBackground;
};

// Stores the current target and its viewport, and restores both when this object is destroyed.
class TargetRestorer {
public:
    TargetRestorer();
    ~TargetRestorer();
    TargetRestorer(const TargetRestorer&) = delete;

private:
    int _frame = 0;
    int _viewport[4];
    bool _cuts = false;
};

}  // namespace Engine::Gpu
