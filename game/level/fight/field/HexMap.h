#pragma once

#include <map>

#include "engine/math/Color.h"
#include "framework/core/numbers/NoiseSettings.h"

namespace Entities::Level {

// A field of hexagons that designers draw with letters, the farthest row first. Each letter stands for the templates that
// are put there, one on top of the other: a tile, a tree, a tower.
class HexMap : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<HexMap>& type);

    // Of the middle of a tile, beside the map's own object. Rows count from the farthest.
    Engine::Vector3 PlaceOf(int column, int row) const;

protected:
    void OnCreate() override;

private:
    float HillAt(int column, int row) const;

    std::vector<std::string> _rows;
    std::map<std::string, std::vector<Engine::Ref<Engine::StageObject>>> _legend;
    std::map<std::string, Engine::Color> _colors;  // of the tiles, which are the first of those templates
    float _tileSize = 1;       // from side to side
    float _unevenness = 0.1f;  // how much higher some tiles lie than others
    float _mottle = 0.14f;     // and how much darker some are
    std::vector<Orvo::NoiseGen::NoiseLayer> _hills;
    std::string _level;  // the letters between which no hills rise, such as those of a path
};

}  // namespace Entities::Level
