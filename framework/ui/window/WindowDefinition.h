#pragma once

#include "framework/core/assets/FetchablePreloadSet.h"
#include "framework/core/definitions/AUniqueDefinition.h"
#include "framework/saving/ADefinitionsProvider.h"
#include "framework/ui/window/WindowReturnData.h"

namespace Orvo::View {

class WindowDetail;

// Defines when a window is loaded, and whether it stays loaded after it has closed.
enum class WindowPreloadSetting { Preload = 0, LoadAndStore = 1, LoadAndDestroy = 2 };
// Defines how a closed window that stays loaded is hidden. Hide reopens faster; Deactivate has no cost while the window is closed.
enum class WindowHidingBehaviour { Hide = 0, Deactivate = 1 };

// Defines a window in content.
//
//     _shop->OpenWindow(offer, {this, &Hud::OnShopClosed});
class WindowDefinition : public Core::EnhancedDataSheet, public virtual Data::IUniqueDefinition {
public:
    static void Describe(Engine::TypeBuilder<WindowDefinition>& type);

    const std::string& ID() const { return _ID; }
    const std::string& UniqueID() const override { return _ID; }
    const Engine::AssetReference<Engine::StageObject>& TemplateObjectReference() const { return _templateObjectReference; }
    const FetchableAssets::FetchablePreloadSet& PreloadedAssets() const { return _preloadedAssets; }
    WindowPreloadSetting PreloadSetting() const { return _preloadSetting; }
    WindowHidingBehaviour PoolingBehaviour() const { return _poolingBehaviour; }

    // Opens the window above all others. Returns null and logs an error if there is no window manager.
    WindowDetail* OpenWindow(const Core::Param& context = {}, Engine::Action<WindowReturnData> onClosedCallback = {},
                             Engine::Action<WindowDetail&> onOpenedCallback = {});

private:
    std::string _ID;                                                       // identifies the window in code and links; must be unique
    Engine::AssetReference<Engine::StageObject> _templateObjectReference;  // the template of the window
    FetchableAssets::FetchablePreloadSet _preloadedAssets;                 // assets that are loaded together with the window
    // When the window is loaded, and whether it stays loaded after it has closed.
    WindowPreloadSetting _preloadSetting = WindowPreloadSetting::LoadAndDestroy;
    WindowHidingBehaviour _poolingBehaviour = WindowHidingBehaviour::Hide;  // how a closed window that stays loaded is hidden
};

// All windows of the game.
class WindowDefinitionsProvider : public Data::DefinitionsProvider<WindowDefinition, WindowDefinitionsProvider> {};

}  // namespace Orvo::View
