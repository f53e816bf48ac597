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
    // Returns the target that the host shows. Its lower left corner is (0, 0), and it has no depth buffer.
    static Target& Window();

    explicit Target(const TargetOptions& options = {}) : _options(options) {}

    // Does nothing if the size is the same. Otherwise the content is lost.
    void SetSize(int width, int height);
    int Width() const { return _width; }
    int Height() const { return _height; }
    Vector2 Size() const { return {_width, _height}; }

    // Draws everything that follows on the whole of this target. Returns true if the target was just created, also again in a new context, so
    // that its content is undefined.
    bool Begin();
    bool IsAlive() const { return _isWindow || _frame.IsAlive(); }
    // Clear the target, which must be the current one.
    void Clear(const Engine::Color& color);  // also clears the depth
    void ClearDepth();

    // Returns the texture that was drawn, to be shown elsewhere. With several samples, the next drawing must begin with Clear.
    const Texture& Picture();
    const Texture& DepthPicture() const { return _depth; }
    Surface Read();

private:
    class Part : public Resource {
    public:
        using Resource::Take;
    };
    void Make();
    void MakeSampled();

    TargetOptions _options;
    int _width = 0;
    int _height = 0;
    bool _isWindow = false;
    Texture _color, _depth;
    Part _frame;                                         // the framebuffer of the colour and depth textures
    Part _sampledFrame, _sampledColor, _depthBuffer;     // the first two are only used with several samples, which are combined later
    bool _needsResolve = false;
};

// Stores the current target and its viewport, and restores both when this object is destroyed.
class Detour {
public:
    Detour();
    ~Detour();
    Detour(const Detour&) = delete;

private:
    int _frame = 0;
    int _viewport[4];
    bool _cuts = false;
};

}  // namespace Engine::Gpu
