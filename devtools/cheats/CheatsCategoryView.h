#pragma once

#include "devtools/cheats/CheatDisplays.h"

namespace Orvo::Debugging::Cheats {

// Shows a list of entries, and keeps their values up to date.
class ACheatsCategoryView : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<ACheatsCategoryView>& type);
    Engine::CanvasScaler* CanvasScaler() const { return _canvasScaler.Get(); }
    // Updates the entries immediately. Otherwise they are updated twice per second.
    void Refresh();

protected:
    void OnFrame() override;
    virtual std::vector<CheatEntry> ListEntries() const = 0;

private:
    bool Shows(const std::vector<CheatEntry>& entries) const;
    void Build(const std::vector<CheatEntry>& entries);

    Engine::Ref<Engine::StageObject> _content;
    Engine::Ref<Engine::CanvasScaler> _canvasScaler;
    std::vector<Engine::Ref<CheatDisplayBase>> _displays;
    double _nextRefresh = 0;
};

}  // namespace Orvo::Debugging::Cheats
