#pragma once

#include "engine/draw/Texture.h"

namespace Engine {

class RenderTexture;

// A texture whose pixels don't change and only exist in the GPU's memory. It is empty after the graphics context was lost, and must then be created
// again.
class GpuPicture : public Texture {
public:
    static void Describe(TypeBuilder<GpuPicture>&) {}
    static GpuPicture& CopyOf(RenderTexture& texture, std::string name = "");

    int Width() const override { return _picture.Width(); }
    int Height() const override { return _picture.Height(); }
    const Gpu::Texture& OnGpu() const override;
    // Reads the pixels from the GPU, which is slow because the CPU waits for it.
    const Surface& GetSurface() const override;

private:
    mutable Gpu::Texture _picture;
    mutable Surface _readBack;
};

}  // namespace Engine
