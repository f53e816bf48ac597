#pragma once

#include "engine/content/AssetReference.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::CustomUI {

// Shows an asset that stays in memory only while somebody looks at it: it is loaded when the view is shown, and let go when
// it is hidden.
template <class T>
class AAsyncRefDisplay : public View::AViewBehaviour {
public:
    void SetReference(Engine::AssetReference<T> reference) {
        if (reference == _reference) return;
        _reference = std::move(reference);
        if (_handle.Result()) UpdateDisplay(nullptr);
        _handle = {};
        if (IsVisible()) Load();
    }

protected:
    virtual void UpdateDisplay(T* asset) = 0;  // none once the reference is another, until that is there

    void OnShow() override {
        AViewBehaviour::OnShow();
        Load();
    }
    void OnHide() override {
        _handle = {};
        AViewBehaviour::OnHide();
    }

private:
    void Load() {
        if (_reference.Key().empty()) return;
        _handle = _reference.LoadAsync();
        _handle.AddListener({this, &AAsyncRefDisplay::OnLoaded});
    }
    void OnLoaded(const Engine::LoadHandle& handle) {
        T* asset = handle == _handle ? _handle.Result() : nullptr;
        if (asset) UpdateDisplay(asset);
    }

    Engine::AssetReference<T> _reference;
    Engine::AssetHandle<T> _handle;
};

}  // namespace Orvo::CustomUI
