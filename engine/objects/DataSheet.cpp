/*
 * Hands new data sheets to the current world, which owns them, and lists the ones it holds.
 */
#include "engine/objects/DataSheet.h"

#include "engine/objects/World.h"

namespace Engine {

DataSheet& DataSheet::Adopt(std::unique_ptr<DataSheet> sheet, std::string name) {
    // Named before the adoption, so that OnCreate can already read the name.
    sheet->SetName(std::move(name));
    return World::Current().Adopt(std::move(sheet));
}

std::vector<DataSheet*> DataSheet::All() {
    std::vector<DataSheet*> sheets;
    for (const auto& sheet : World::Current().sheets) sheets.push_back(sheet.get());
    return sheets;
}

}  // namespace Engine
