#pragma once

#include "framework/saving/async/AsyncRefHolder.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::CustomUI {

// Shows a definition that is loaded asynchronously. It is released when the view is hidden, and loaded again when it is shown.
template <class T>
class AAsyncRefDisplay : public View::AViewBehaviour {
public:
    AAsyncRefDisplay() {
        _holder.OnDefinitionChanged.AddListener([this](T& definition) { UpdateDisplay(&definition); });
        _holder.OnDefinitionRelease.AddListener([this](T&) { UpdateDisplay(nullptr); });
    }
    void SetReference(Saving::AsyncDefRef<T> reference) { _holder.SetReference(std::move(reference)); }

protected:
    virtual void UpdateDisplay(T* definition) = 0;  // definition is null until the current reference is loaded

    void OnShow() override {
        AViewBehaviour::OnShow();
        _holder.SetKeepLoaded(true);
    }
    void OnHide() override {
        _holder.SetKeepLoaded(false);
        AViewBehaviour::OnHide();
    }

private:
    Saving::AsyncRefHolder<T> _holder;
};

}  // namespace Orvo::CustomUI
