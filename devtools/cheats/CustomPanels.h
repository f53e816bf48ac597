#pragma once

#include <set>

#include "devtools/cheats/CheatsCategoryView.h"

namespace Orvo::Debugging::Cheats {

// A panel with entries that a developer has chosen. Its position and settings are saved under its name, but not its entries.
class CheatsCustomPanel : public Engine::Tracked {
public:
    explicit CheatsCustomPanel(std::string panelName) : _panelName(std::move(panelName)) {}
    const std::string& PanelName() const { return _panelName; }

    // Returns the paths of the entries on this panel. AddLog adds a path. It dispatches OnEntriesChanged even if the panel already contains the path.
    const std::set<std::string>& Entries() const { return _entries; }
    void AddLog(const std::string& entry);
    void RemoveLog(const std::string& entry);
    Engine::Signal<> OnEntriesChanged;

    // The position of the panel, as a fraction of the screen's size.
    Engine::Vector2 CustomPosition() const;
    void SetCustomPosition(const Engine::Vector2& position);
    bool HasCustomPosition() const;
    // If true, the panel is also visible while the main panel is closed.
    bool AlwaysVisible() const;
    CheatsCustomPanel& SetAlwaysVisible(bool visible);

private:
    std::string PanelPositionKey() const { return "CheatsPanelPos_" + _panelName + "_Pos"; }
    std::string AlwaysVisibleKey() const { return "CheatsPanelPos_" + _panelName + "_AlwaysVisible"; }

    std::string _panelName;
    std::set<std::string> _entries;
};

class CheatsCustomPanelView : public ACheatsCategoryView {
public:
    static void Describe(Engine::TypeBuilder<CheatsCustomPanelView>& type);
    void Link(CheatsCustomPanel& panel);
    CheatsCustomPanel& Panel() const { return *_panel; }
    void UpdatePosition();
    SimpleDragHandler& DragHandler() const { return *_dragHandler; }

protected:
    std::vector<CheatEntry> ListEntries() const override;

private:
    void OnDragEnded();

    Engine::Ref<SimpleDragHandler> _dragHandler;
    Engine::Ref<Engine::Text> _title;
    Engine::Ref<CheatsCustomPanel> _panel;
};

}  // namespace Orvo::Debugging::Cheats
