/*
 * Keeps a row of displays in step with the entries that a subclass supplies through ListEntries.
 * Each refresh fetches a fresh list and compares its paths and content kinds with the current
 * displays. If they match, the existing displays just receive the new entries; otherwise the
 * children of _content are destroyed and built again. This relies on _displays having the same
 * order as the list, index by index.
 */
#include "devtools/cheats/CheatsCategoryView.h"

#include "devtools/cheats/EngineCheats.h"
#include "engine/Time.h"
#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "engine/ui/CanvasScaler.h"

namespace Orvo::Debugging::Cheats {

void ACheatsCategoryView::OnFrame() {
    // _nextRefresh starts at 0, so the first frame refreshes at once. An explicit Refresh also
    // moves the deadline: one at 10.2 s puts the next automatic one at 10.7 s.
    if (Engine::Time::UnscaledNow() >= _nextRefresh) Refresh();
}

void ACheatsCategoryView::Refresh() {
    _nextRefresh = Engine::Time::UnscaledNow() + 0.5;
    std::vector<CheatEntry> entries = ListEntries();
    if (!Shows(entries)) return Build(entries);
    const CheatsUIPreset& preset = Core::AGame::Service<EngineCheats>()->Preset();
    // Shows has just confirmed that both lists have the same length and that no display is null,
    // so the index needs no check.
    for (std::size_t i = 0; i < entries.size(); ++i) _displays[i]->Show(std::move(entries[i]), preset);
}

// Returns true if the view already shows these entries. Their values may have changed.
bool ACheatsCategoryView::Shows(const std::vector<CheatEntry>& entries) const {
    // Lists of different lengths are never equal. The index of the variant is compared because
    // another kind of content can need another prefab, even at the same path.
    return std::ranges::equal(entries, _displays, [](const CheatEntry& entry, const auto& display) {
        return display && display->Entry().Path == entry.Path && display->Entry().Content.index() == entry.Content.index();
    });
}

void ACheatsCategoryView::Build(const std::vector<CheatEntry>& entries) {
    while (!_content->Children().empty()) Engine::DestroyNow(_content->Children().back().get());
    _displays.clear();
    const CheatsUIPreset& preset = Core::AGame::Service<EngineCheats>()->Preset();
    // Groups are told apart by address, not by title. For entry A in group g, B without a group
    // and C in g, one container is made at A, B goes directly under _content, and C joins A.
    std::vector<std::pair<const void*, Engine::StageObject*>> groups;
    for (const CheatEntry& entry : entries) {
        Engine::StageObject* parent = _content.Get();
        if (entry.Group) {
            auto found = std::ranges::find(groups, entry.Group.get(), &std::pair<const void*, Engine::StageObject*>::first);
            if (found == groups.end()) {
                auto& group = Engine::Instantiate(*preset.CategoryGroupDisplayPrefab(), parent);
                group.Show(*entry.Group, preset.GUIColorPreset());
                found = groups.insert(groups.end(), {entry.Group.get(), &group.Container()});
            }
            parent = found->second;
        }
        CheatDisplayBase& display = Engine::Instantiate(preset.DisplayFor(entry), parent);
        // Displays are recorded in the order of the entries, even those inside a group, because
        // Refresh finds them by index.
        _displays.emplace_back(&display);
        display.Show(entry, preset);
    }
}

void ACheatsCategoryView::Describe(Engine::TypeBuilder<ACheatsCategoryView>& type) {
    type.Field<&ACheatsCategoryView::_content>().Needed();
    type.Field<&ACheatsCategoryView::_canvasScaler>();
}

}  // namespace Orvo::Debugging::Cheats
