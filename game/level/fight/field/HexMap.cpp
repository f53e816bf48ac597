#include <map>

#include "engine/draw/Renderer.h"
#include "engine/math/Color.h"
#include "engine/objects/Instantiate.h"
#include "framework/core/numbers/NoiseSettings.h"

namespace Entities::Level {

using Engine::StageObject;
using Engine::Vector3;

// A field of hexagonal tiles that designers draw with letters, the farthest row first. Each letter stands for one or more templates, such as a
// tile with a tree on it.
class HexMap : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HexMap>& type);

    // Returns the center of a tile relative to this object. Row 0 is the farthest.
    Engine::Vector3 PlaceOf(int column, int row) const;

protected:
    void OnCreate() override;

private:
    float HillAt(int column, int row) const;

    std::vector<std::string> _rows;                                                // one letter for each tile, the farthest row first
    std::map<std::string, std::vector<Engine::Ref<Engine::StageObject>>> _legend;  // templates for each letter
    std::map<std::string, Engine::Color> _colors;                                  // color of the first template for each letter
    float _tileSize = 1;                                                           // distance between two opposite sides of a tile, in world units
    // Greatest random difference in height between tiles, in world units.
    float _unevenness = 0.1f;
    float _mottle = 0.14f;  // greatest random difference in brightness between tiles
    std::vector<Orvo::NoiseGen::NoiseLayer> _hills;
    std::string _level;  // letters of flat tiles, such as a path
};

namespace {

// Returns a pseudorandom number from 0 to 1 that is always the same for a tile.
float Chance(int column, int row) {
    std::uint32_t mixed = static_cast<std::uint32_t>(column) * 374761393u + static_cast<std::uint32_t>(row) * 668265263u;
    mixed = (mixed ^ mixed >> 13) * 1274126177u;
    return static_cast<float>((mixed ^ mixed >> 16) & 0xffff) / 0xffff;
}

}  // namespace

Vector3 HexMap::PlaceOf(int column, int row) const {
    std::size_t width = 0;
    for (const std::string& letters : _rows) width = std::max(width, letters.size());
    const float columnWidth = _tileSize * std::sqrt(3.0f) / 2;
    float x = static_cast<float>(column) - static_cast<float>(width - 1) / 2;
    float z = static_cast<float>(_rows.size() - 1) / 2 - static_cast<float>(row) - (column % 2 ? 0.5f : 0);
    return {x * columnWidth, Chance(column, row) * _unevenness + HillAt(column, row), z * _tileSize};
}

// Returns the height of the hills at a tile. It rises with the distance from flat tiles.
float HexMap::HillAt(int column, int row) const {
    if (_hills.empty() || row < 0 || row >= std::ssize(_rows)) return 0;
    constexpr float Slope = 4;
    float distance = Slope;
    for (std::size_t index = _rows[row].find_first_of(_level); index != std::string::npos; index = _rows[row].find_first_of(_level, index + 1)) {
        distance = std::min(distance, std::abs(static_cast<float>(index) - static_cast<float>(column)));
    }
    return distance / Slope * Orvo::NoiseGen::NoiseLayer::Evaluate(_hills, {column, row, 0});
}

void HexMap::OnCreate() {
    for (std::size_t row = 0; row < _rows.size(); ++row) {
        for (std::size_t column = 0; column < _rows[row].size(); ++column) {
            auto found = _legend.find(std::string(1, _rows[row][column]));
            if (found == _legend.end()) continue;
            for (const Engine::Ref<StageObject>& original : found->second) {
                if (!original) continue;
                StageObject& copy = Engine::Instantiate(*original, &GetObject());
                copy.GetTransform().SetLocalPosition(original->GetTransform().LocalPosition() +
                                                     PlaceOf(static_cast<int>(column), static_cast<int>(row)));
                if (original != found->second.front()) continue;
                float brightness = 1 - _mottle * Chance(static_cast<int>(row) + 7, static_cast<int>(column));
                auto color = _colors.find(found->first);
                Engine::Color shade =
                    (color == _colors.end() ? Engine::Color::White : color->second) * Engine::Color(brightness, brightness, brightness);
                copy.ForEachInChildren<Engine::Renderer>(true, [&](Engine::Renderer& renderer) { renderer.OwnValues.SetColor("_Color", shade); });
            }
        }
    }
}

void HexMap::Describe(Engine::TypeBuilder<HexMap>& type) {
    type.Fields<&HexMap::_rows, &HexMap::_legend, &HexMap::_colors, &HexMap::_tileSize, &HexMap::_unevenness, &HexMap::_mottle, &HexMap::_hills,
                &HexMap::_level>();
    type.Check([](const HexMap& map) {
        for (const std::string& row : map._rows) {
            for (char letter : row) {
                if (letter != ' ' && !map._legend.contains(std::string(1, letter))) return fmt::format("The legend has no '{}'. Add it.", letter);
            }
        }
        return std::string();
    });
}

}  // namespace Entities::Level
