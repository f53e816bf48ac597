/*
 * Keeps a picture in the GPU's memory, and replaces it with a new Surface of its reported size
 * when the texture is no longer alive.
 */
#include "engine/draw/GpuPicture.h"

#include "engine/draw/RenderTexture.h"
#include "engine/draw/gpu/ReadBack.h"
#include "engine/types/Type.h"

namespace Engine {

static const Described<GpuPicture> described;

GpuPicture& GpuPicture::CopyOf(RenderTexture& texture, std::string name) {
    texture.OnGpu();
    GpuPicture& picture = DataSheet::Create<GpuPicture>(std::move(name));
    texture.Target().CopyTo(picture._picture);
    return picture;
}

const Gpu::Texture& GpuPicture::OnGpu() const {
    Gpu::Device::Open();
    if (!_picture.IsAlive()) _picture.Write(Surface(Width(), Height()));
    return _picture;
}

// Nothing is reused between calls: each one reads the pixels again and overwrites the Surface that
// earlier callers refer to.
const Surface& GpuPicture::GetSurface() const { return _readBack = Gpu::ReadBack(OnGpu()); }

}  // namespace Engine
