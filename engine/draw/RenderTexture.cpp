/*
 * Offers a drawing target as a texture. Create only stores options and size; the first use on the
 * GPU begins and clears the target, so that it has defined contents before anything is drawn.
 */
#include "engine/draw/RenderTexture.h"

#include "engine/types/Type.h"

namespace Engine {

static const Described<RenderTexture> described;

RenderTexture& RenderTexture::Create(int width, int height, const Gpu::TargetOptions& options, std::string name) {
    RenderTexture& texture = DataSheet::Create<RenderTexture>(std::move(name));
    texture._target = Gpu::Target(options);
    texture._target.SetSize(width, height);
    return texture;
}

const Gpu::Texture& RenderTexture::OnGpu() const {
    Gpu::Device::Open();
    if (!_target.IsAlive()) {
        Gpu::TargetRestorer restorer;
        _target.Begin();
        _target.Clear(Color::Clear);
    }
    return _target.Picture();
}

const Surface& RenderTexture::GetSurface() const {
    OnGpu();
    // The reference points to a member, which the next call overwrites.
    return _readBack = _target.Read();
}

}  // namespace Engine
