#pragma once

#include "framework/saving/async/AsyncRefHolder.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Orvo::CustomUI {

// Shows a definition that is let go when the view is hidden, and loaded anew when it is shown again.
template <class T>
class AAsyncRefDisplay : public View::AViewBehaviour {
public:
    AAsyncRefDisplay() {
        _holder.OnDefinitionChanged.AddListener([this](T& definition) { UpdateDisplay(&definition); });
        _holder.OnDefinitionRelease.AddListener([this](T&) { UpdateDisplay(nullptr); });
    }
    void SetReference(Saving::AsyncDefRef<T> reference) { _holder.SetReference(std::move(reference)); }

protected:
    virtual void UpdateDisplay(T* definition) = 0;  // none once the reference is another, until that is there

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
