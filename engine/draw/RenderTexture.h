#pragma once

#include "engine/draw/Texture.h"
#include "engine/draw/gpu/Target.h"

namespace Engine {

// A texture that is drawn by the game, for example by a camera. It only exists in the GPU's memory, and is empty after the graphics context was lost,
// until it is drawn again.
class RenderTexture : public Texture {
public:
    static void Describe(TypeBuilder<RenderTexture>&) {}
    static RenderTexture& Create(int width, int height, const Gpu::TargetOptions& options = {}, std::string name = "");

    int Width() const override { return _target.Width(); }
    int Height() const override { return _target.Height(); }
    void SetSize(int width, int height) { _target.SetSize(width, height); }

    // Whether all pixels are opaque. Set by the code that draws the texture.
    bool IsSolid = false;

    Gpu::Target& Target() { return _target; }
    const Gpu::Texture& OnGpu() const override;
    std::uint64_t Version() const override { return _target.DrawCount(); }
    // Reads the pixels from the GPU, which is slow because the CPU waits for it.
    const Surface& GetSurface() const override;

private:
    mutable Gpu::Target _target;
    mutable Surface _readBack;
};

}  // namespace Engine
