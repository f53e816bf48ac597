/*
 * Checks a selection of spawn zones for a direction without zones or, if it names explicit cells,
 * compares these with the size of each spawn grid among the reviewed assets.
 */
#include "game/level/fight/flow/ZoneMistakes.h"

#include <fmt/format.h>

#include "engine/content/AssetReview.h"
#include "engine/content/Assets.h"
#include "game/level/fight/flow/SpawnGridDefinition.h"

namespace Entities::Level {

void FindMistakesInZones(const SpawnZoneSelection& zones, const std::string& path, Engine::AssetReview& review) {
    if (!zones.HasExplicitCells()) {
        if (!zones.IsComplete()) review.Report("A direction with 0 zones means the whole field. Remove the field, or select some zones.", path);
        return;
    }
    for (const auto& [asset, name] : review.All()) {
        auto* grid = Engine::AssetAs<SpawnGridDefinition>(asset);
        // Assets that aren't grids get an empty list, so the loop body can use the grid without a
        // check.
        for (const glm::ivec2& cell : grid ? zones.Cells() : std::vector<glm::ivec2>()) {
            // Cells count from 0: with 5 columns, x = 4 is inside and x = 5 is not.
            bool isInside = cell.x >= 0 && cell.y >= 0 && cell.x < grid->Columns() && cell.y < grid->Rows();
            if (!isInside)
                review.Report(
                    fmt::format("'{}' has no cell [{}, {}]. There are {} columns and {} rows.", name, cell.x, cell.y, grid->Columns(), grid->Rows()),
                    path);
        }
    }
}

}  // namespace Entities::Level
