/*
 * Gives identifiers their text and describes what is saved. The text of an indexed one joins ID
 * and index with a colon; timer and letter IDs are built from it.
 */
#include "liveops/seasons/SeasonIdentifier.h"

#include "engine/types/Type.h"

namespace Orvo::Seasonality {

std::string IndexedSeasonIdentifier::ToString() const { return fmt::format("{}:{}", ID(), _index); }

void SeasonIdentifier::Describe(Engine::TypeBuilder<SeasonIdentifier>& type) {
    type.SaveName("SeasonID");
    type.Both<&SeasonIdentifier::_id>();
}
void IndexedSeasonIdentifier::Describe(Engine::TypeBuilder<IndexedSeasonIdentifier>& type) {
    type.SaveName("IdxSeasonID").Base<SeasonIdentifier>();
    type.Field<&IndexedSeasonIdentifier::_index>();
    type.Saved("idx", &IndexedSeasonIdentifier::_index);
}

}  // namespace Orvo::Seasonality
