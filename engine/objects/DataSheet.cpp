#include "engine/objects/DataSheet.h"

#include "engine/objects/World.h"

namespace Engine {

DataSheet& DataSheet::Adopt(std::unique_ptr<DataSheet> sheet, std::string name) {
    sheet->SetName(std::move(name));
    return World::Current().Adopt(std::move(sheet));
}

std::vector<DataSheet*> DataSheet::All() {
    std::vector<DataSheet*> all;
    for (const auto& sheet : World::Current().sheets) all.push_back(sheet.get());
    return all;
}

}  // namespace Engine
