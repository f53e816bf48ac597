#include "engine/draw/Texture.h"

namespace Engine {

Texture& Texture::Create(Surface surface, std::string name) {
    Texture& texture = DataSheet::Create<Texture>(std::move(name));
    texture._levels.push_back(std::move(surface));
    return texture;
}

const Surface& Texture::GetSurface() const {
    if (_levels.empty()) _levels.emplace_back(1, 1);
    return _levels.front();
}

Surface& Texture::EditSurface() {
    GetSurface();
    _levels.resize(1);
    return _levels.front();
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
