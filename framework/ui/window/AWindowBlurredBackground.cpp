/*
 * Holds the picture behind a window, and gives the previous one back to CachedRenderTextures when
 * another takes its place.
 */
#include "framework/ui/window/AWindowBlurredBackground.h"

#include "engine/content/AssetReview.h"
#include "engine/draw/RenderTexture.h"
#include "engine/ui/RawImage.h"
#include "framework/ui/window/CachedRenderTextures.h"

namespace Orvo::View {

static const Engine::NeedsComponent<AWindowBlurredBackground, Engine::RawImage> backgroundNeedsImage;

Engine::RenderTexture* AWindowBlurredBackground::Picture() const { return _picture.Get(); }

void AWindowBlurredBackground::Show(Engine::RenderTexture* picture) {
    // Showing the same picture twice must not release it, because it is still in use.
    if (_picture != picture) CachedRenderTextures::ReleaseBackground(_picture.Get());
    _picture = picture;
    auto* image = GetComponent<Engine::RawImage>();
    if (!image) return;
    image->SetTexture(picture);
    image->SetEnabled(picture);
}

}  // namespace Orvo::View
