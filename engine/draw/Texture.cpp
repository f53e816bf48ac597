#include "engine/draw/Texture.h"

#include "engine/content/Assets.h"
#include "engine/content/Files.h"
#include "engine/draw/Png.h"
#include "engine/types/Type.h"

namespace Engine {

Texture& Texture::Create(Surface surface, std::string name) {
    Texture& texture = DataSheet::Create<Texture>(std::move(name));
    texture._levels.push_back(std::move(surface));
    return texture;
}

std::unique_ptr<DataSheet> Texture::Load(const std::filesystem::path& file) {
    auto texture = std::make_unique<Texture>();
    texture->_levels.push_back(ReadPng(ReadFile(file).value_or("")));
    return texture;
}

static const bool readsPng = (Assets::AddFormat(".png", &Texture::Load), true);
static const Described<Texture> described;

const Surface& Texture::GetSurface() const {
    if (_levels.empty()) _levels.emplace_back(1, 1);
    return _levels.front();
}

Surface& Texture::EditSurface() {
    GetSurface();
    _levels.resize(1);
    _isChanged = true;
    return _levels.front();
}

const Gpu::Texture& Texture::OnChip() const {
    Gpu::Device::Open();
    if (_isChanged || !_onChip.IsAlive()) _onChip.Write(GetSurface());
    _isChanged = false;
    return _onChip;
}

const Surface& Texture::Reduced(float times) const {
    GetSurface();
    std::size_t level = 0;
    for (; times > 1.5f && (_levels[level].Width() > 1 || _levels[level].Height() > 1); times /= 2) {
        if (++level == _levels.size()) _levels.push_back(_levels[level - 1].Halved());
    }
    return _levels[level];
}

}  // namespace Engine
