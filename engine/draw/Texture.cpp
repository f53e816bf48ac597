/*
 * Keeps an image in up to three forms, as a file, as pixels in memory and as a copy on the GPU,
 * and makes one from another when it is needed. Load keeps just the path and the size; the pixels
 * are decoded later, either directly in GetSurface or by the task that Prepare starts and OnGpu
 * uploads.
 */
#include "engine/draw/Texture.h"

#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "engine/content/ContentFiles.h"
#include "engine/draw/Png.h"
#include "engine/types/Type.h"

namespace Engine {

Texture& Texture::Create(Surface surface, std::string name) {
    Texture& texture = DataSheet::Create<Texture>(std::move(name));
    texture._surface = std::move(surface);
    return texture;
}

std::unique_ptr<DataSheet> Texture::Load(const std::filesystem::path& file) {
    auto texture = std::make_unique<Texture>();
    texture->_size = SizeOfPng(ContentFiles::Read(file).value_or(""));
    texture->_file = file;
    return texture;
}

static const bool readsPng = (Assets::AddFormat(".png", &Texture::Load), true);
static const Described<Texture> described;

const Surface& Texture::GetSurface() const {
    if (_surface.IsEmpty() && !_file.empty()) Guarded(_file.string(), [this] { _surface = ReadPng(ContentFiles::Read(_file).value_or("")); });
    if (_surface.IsEmpty()) _surface = Surface(1, 1);
    return _surface;
}

Surface& Texture::EditSurface() {
    // Decodes the file before its path is cleared, because afterwards these pixels are the only
    // source of the image.
    GetSurface();
    _file.clear();
    _isChanged = true;
    // Version is _edits * 2 + Prepare(), and Prepare is true without a file, so the first edit
    // changes it from 0 or 1 to 3.
    ++_edits;
    return _surface;
}

static const std::shared_ptr<int>& Decoding() {
    static const auto shared = std::make_shared<int>();  // each function that decodes an image has a copy
    return shared;
}

// The static pointer counts as one owner, so a higher count means that some task still holds its
// copy.
bool Texture::AreAnyDecoding() { return Decoding().use_count() > 1; }

bool Texture::Prepare() const {
    bool needsFile = !_file.empty() && _surface.IsEmpty() && !_onGpu.IsAlive();
    if (!needsFile) return true;
    if (!_decoding) {
        // The task gets a copy of the path instead of this, so it doesn't touch the texture from
        // another thread.
        _decoding = {_file.string(), [file = _file, counted = Decoding()] { return Gpu::Upload(ReadPng(ContentFiles::Read(file).value_or(""))); }};
    }
    return _decoding.IsDone();
}

const Gpu::Texture& Texture::OnGpu() const {
    Gpu::Device::Open();
    if (!_isChanged && _onGpu.IsAlive()) return _onGpu;
    if (!Prepare() && !_mayWait) {
        static Gpu::Texture transparent;
        if (!transparent.IsAlive()) transparent.Write(Surface(1, 1));
        return transparent;
    }
    Gpu::Upload image = _decoding ? _decoding.Take() : Gpu::Upload(GetSurface());
    if (!image.pixels) image = Gpu::Upload(Surface(1, 1));
    _onGpu.Write(image);
    _isChanged = false;
    // The file can supply the pixels again. An edited texture has no file and keeps them.
    if (!_file.empty()) _surface = {};
    return _onGpu;
}

}  // namespace Engine
