/*
 * Runs the main cheat panel: a row of path buttons, a search field and the list of entries. The
 * text in the search field decides what ListEntries returns: the current page if it is empty,
 * otherwise matches from all pages. Path buttons and the close controls go through the
 * EngineCheats service instead of changing the view directly.
 */
#include "devtools/cheats/CheatsCategoryHierarchyView.h"

#include "devtools/cheats/EngineCheats.h"
#include "engine/objects/Instantiate.h"
#include "engine/types/Type.h"
#include "engine/ui/ScrollRect.h"
#include "engine/ui/Text.h"

namespace Orvo::Debugging::Cheats {

using Core::AGame;

void CheatCategoryPathDisplay::OnCreate() { _button->Clicked.AddListener({this, &CheatCategoryPathDisplay::OpenCategory}); }

void CheatCategoryPathDisplay::Show(std::string name, std::string path) {
    _title->SetText(std::move(name));
    _path = std::move(path);
}

void CheatCategoryPathDisplay::OpenCategory() { AGame::Service<EngineCheats>()->Open(_path); }

// Rebuilds the row of buttons. The old ones must be destroyed at once, because the loop only ends
// when no children are left.
void CheatPathView::Show(std::string_view path) const {
    while (!_rootPathTransform->Children().empty()) Engine::DestroyNow(_rootPathTransform->Children().back().get());
    auto add = [&](std::string_view name, std::string_view to) {
        Engine::Instantiate(*_pathButtonPrefab, _rootPathTransform.Get()).Show(std::string(name), std::string(to));
    };
    add("Cheats", "");
    // For "Night/Enemies" this adds "Night" with the path "Night", then "Enemies" with the path
    // "Night/Enemies". The last name has no slash after it, so its end is limited to the length of
    // the path.
    for (std::size_t start = 0; start < path.size();) {
        std::size_t end = std::min(path.find('/', start), path.size());
        add(path.substr(start, end - start), path.substr(0, end));
        start = end + 1;
    }
}

void CheatsCategoryHierarchyView::OnCreate() {
    if (_hideOnBkgClick) _clickBlocker->Clicked.AddListener({this, &CheatsCategoryHierarchyView::Close});
    _closeButton->Clicked.AddListener({this, &CheatsCategoryHierarchyView::Close});
    _clearSearchButton->Clicked.AddListener({this, &CheatsCategoryHierarchyView::ClearSearch});
    _searchField->TextChanged.AddListener({this, &CheatsCategoryHierarchyView::OnSearched});
    _cheatPathView->Show(_path);
}

void CheatsCategoryHierarchyView::Open(std::string path) {
    _path = std::move(path);
    _cheatPathView->Show(_path);
    // The search text must be cleared before Refresh, or the list would show matches instead of
    // the page. It is cleared silently so that OnSearched doesn't refresh the list a second time.
    _searchField->SetTextWithoutNotify("");
    Refresh();
    _scroll->SetNormalizedPosition(Engine::Axis::Vertical, 1);
}

void CheatsCategoryHierarchyView::Close() { AGame::Service<EngineCheats>()->Close(); }

// Unlike Open, this lets the field notify its listeners, so that OnSearched brings back the
// entries of the current page.
void CheatsCategoryHierarchyView::ClearSearch() { _searchField->SetText(""); }

void CheatsCategoryHierarchyView::OnSearched(const std::string&) { Refresh(); }

std::vector<CheatEntry> CheatsCategoryHierarchyView::ListEntries() const {
    const std::string& text = _searchField->GetText();
    // Both calls return temporary objects, so the entries of the page are moved out of the list,
    // not copied.
    return text.empty() ? CheatList::At(_path).Entries() : CheatList::Search(text);
}

void CheatCategoryPathDisplay::Describe(Engine::TypeBuilder<CheatCategoryPathDisplay>& type) {
    type.Field<&CheatCategoryPathDisplay::_title>().Needed();
    type.Field<&CheatCategoryPathDisplay::_button>().Needed();
}
void CheatPathView::Describe(Engine::TypeBuilder<CheatPathView>& type) {
    type.Field<&CheatPathView::_pathButtonPrefab>().Needed();
    type.Field<&CheatPathView::_rootPathTransform>().Needed();
}
void CheatsCategoryHierarchyView::Describe(Engine::TypeBuilder<CheatsCategoryHierarchyView>& type) {
    using Self = CheatsCategoryHierarchyView;
    type.Base<ACheatsCategoryView>();
    type.Field<&Self::_cheatPathView>().Needed();
    type.Field<&Self::_closeButton>().Needed();
    type.Field<&Self::_searchField>().Needed();
    type.Field<&Self::_clearSearchButton>().Needed();
    type.Field<&Self::_scroll>().Needed();
    // These aren't marked as needed: the click blocker is only used if _hideOnBkgClick is true,
    // and must be assigned then.
    type.Fields<&Self::_clickBlocker, &Self::_hideOnBkgClick>();
}

}  // namespace Orvo::Debugging::Cheats
