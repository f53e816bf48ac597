#pragma once

#include "devtools/cheats/CheatsCategoryView.h"

namespace Orvo::Debugging::Cheats {

// A part of the path to the current page. A tap opens that page.
class CheatCategoryPathDisplay : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CheatCategoryPathDisplay>& type);
    void Show(std::string name, std::string path);

protected:
    void OnCreate() override;

private:
    void OpenCategory();
    Engine::Ref<Engine::Text> _title;
    Engine::Ref<Engine::Button> _button;
    std::string _path;
};

class CheatPathView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<CheatPathView>& type);
    void Show(std::string_view path) const;

private:
    Engine::Ref<CheatCategoryPathDisplay> _pathButtonPrefab;
    Engine::Ref<Engine::StageObject> _rootPathTransform;
};

// The main panel: the current page, the path to it, and a search field for all pages.
class CheatsCategoryHierarchyView : public ACheatsCategoryView {
public:
    static void Describe(Engine::TypeBuilder<CheatsCategoryHierarchyView>& type);
    void Open(std::string path);
    const std::string& Path() const { return _path; }

protected:
    void OnCreate() override;
    std::vector<CheatEntry> ListEntries() const override;

private:
    void Close();
    void ClearSearch();
    void OnSearched(const std::string&);

    Engine::Ref<CheatPathView> _cheatPathView;
    Engine::Ref<Engine::Button> _clickBlocker;  // covers the screen around the panel
    bool _hideOnBkgClick = true;
    Engine::Ref<Engine::Button> _closeButton;
    Engine::Ref<Engine::InputField> _searchField;
    Engine::Ref<Engine::Button> _clearSearchButton;
    Engine::Ref<Engine::ScrollRect> _scroll;
    std::string _path;
};

}  // namespace Orvo::Debugging::Cheats
