#pragma once

#include <map>

#include "engine/math/Color.h"
#include "framework/core/numbers/NoiseSettings.h"

namespace Entities::Level {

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
    float _tileSize = 1;                                                           // distance between two opposite sides
    float _unevenness = 0.1f;                                                      // greatest random difference in height
    float _mottle = 0.14f;                                                         // greatest random difference in brightness
    std::vector<Orvo::NoiseGen::NoiseLayer> _hills;
    std::string _level;  // letters of flat tiles, such as a path
};

}  // namespace Entities::Level
