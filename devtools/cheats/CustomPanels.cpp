/*
 * Stores a developer's choice of entries and shows it in a panel that can be dragged. The paths
 * are held in memory, while position and visibility go to the preferences. A change to the paths
 * reaches the view through OnEntriesChanged, and the end of a drag travels back through
 * SetCustomPosition. Link must be called before the view's first refresh, because it sets the
 * panel from which the view reads its paths and position.
 */
#include "devtools/cheats/CustomPanels.h"

#include <nlohmann/json.hpp>

#include "engine/content/Preferences.h"
#include "engine/types/Type.h"
#include "engine/ui/Text.h"

namespace Orvo::Debugging::Cheats {

namespace Preferences = Engine::Preferences;
using Engine::Vector2;

static constexpr Vector2 Middle{0.5f, 0.5f};

void CheatsCustomPanel::AddLog(const std::string& entry) {
    if (entry.empty()) return;
    _entries.insert(entry);
    OnEntriesChanged.Dispatch();
}

void CheatsCustomPanel::RemoveLog(const std::string& entry) {
    // Removing a path that isn't on the panel dispatches nothing. The signal follows the change,
    // so listeners already see the new set.
    if (_entries.erase(entry) > 0) OnEntriesChanged.Dispatch();
}

Vector2 CheatsCustomPanel::CustomPosition() const {
    Engine::JsonDocument saved(Preferences::GetString(PanelPositionKey()));
    const Engine::Json& position = saved.Root();
    if (!position.is_object()) return Middle;
    auto part = [&](const char* name) {
        auto found = position.find(name);
        // Each part is checked on its own: x = 2 with a y that isn't a number gives {1, 0.5}.
        return found != position.end() && found->is_number() ? std::clamp(found->get<float>(), 0.0f, 1.0f) : 0.5f;
    };
    return {part("x"), part("y")};
}

void CheatsCustomPanel::SetCustomPosition(const Vector2& position) {
    // The position is saved as given. Values outside 0 to 1 are limited only when CustomPosition
    // reads them.
    Preferences::SetString(PanelPositionKey(), Engine::Json{{"x", position.x}, {"y", position.y}}.dump());
}

bool CheatsCustomPanel::HasCustomPosition() const { return Preferences::Has(PanelPositionKey()); }

bool CheatsCustomPanel::AlwaysVisible() const { return Preferences::GetInt(AlwaysVisibleKey()) == 1; }

CheatsCustomPanel& CheatsCustomPanel::SetAlwaysVisible(bool visible) {
    Preferences::SetInt(AlwaysVisibleKey(), visible);
    return *this;
}

void CheatsCustomPanelView::Link(CheatsCustomPanel& panel) {
    _panel = &panel;
    _title->SetText(panel.PanelName());
    panel.OnEntriesChanged.AddListener({this, &CheatsCustomPanelView::Refresh});
    _dragHandler->OnDragEnded.AddListener({this, &CheatsCustomPanelView::OnDragEnded});
    UpdatePosition();
    // The listener reports only later changes, so entries that were added before Link need this
    // call.
    Refresh();
}

void CheatsCustomPanelView::UpdatePosition() {
    Engine::RectTransform& transform = *_dragHandler->MoveTransform();
    // Both anchors get the same point, so the panel sits at a fraction of its parent and keeps its
    // relative place if the parent's size changes.
    transform.SetAnchors(_panel->CustomPosition(), _panel->CustomPosition());
    transform.SetAnchoredPosition({0, 0});
}

void CheatsCustomPanelView::OnDragEnded() {
    Engine::RectTransform& transform = *_dragHandler->MoveTransform();
    Vector2 screen = Engine::RectTransform::Of(*transform.GetObject().Parent()).Size();
    // The offset is converted to a fraction of the parent: an anchor of 0.5 and an offset of 270
    // in a width of 1080 give 0.5 + 0.25 = 0.75. UpdatePosition then moves this into the anchors
    // and sets the offset back to zero, which also brings back a panel that was dragged past the
    // edge.
    _panel->SetCustomPosition(glm::clamp(transform.AnchorMin() + transform.AnchoredPosition() / screen, 0.0f, 1.0f));
    UpdatePosition();
}

std::vector<CheatEntry> CheatsCustomPanelView::ListEntries() const {
    std::vector<CheatEntry> entries;
    // The set is sorted, so entries appear in the order of their paths, not in the order in which
    // they were added.
    for (const std::string& path : _panel->Entries()) {
        auto entry = CheatList::Find(path);  // null if the entry doesn't exist now, such as one of a battle while the player is at Home
        if (entry) entries.push_back(std::move(*entry));
    }
    // Without a group, Build puts the entries directly into the content, with no group titles
    // between them.
    for (CheatEntry& entry : entries) entry.Group = nullptr;
    return entries;
}

void CheatsCustomPanelView::Describe(Engine::TypeBuilder<CheatsCustomPanelView>& type) {
    type.Base<ACheatsCategoryView>();
    type.Field<&CheatsCustomPanelView::_dragHandler>().Needed();
    type.Field<&CheatsCustomPanelView::_title>().Needed();
}

}  // namespace Orvo::Debugging::Cheats
