#pragma once

#include "engine/objects/StageObject.h"

namespace Engine {

// Controls the opacity of all elements on its object and below, and whether they can be used or touched.
class CanvasGroup : public Component {
public:
    static void Describe(TypeBuilder<CanvasGroup>& type);

    float Alpha() const { return _alpha; }
    void SetAlpha(float alpha);
    bool IsInteractable() const { return _interactable; }
    void SetInteractable(bool interactable);
    bool BlocksRaycasts() const { return _blocksRaycasts; }
    void SetBlocksRaycasts(bool blocks);
    // Stops blocking, and also lets taps of the next moment through. For invisible groups: the player has seen the elements below.
    void AllowRaycastsAtOnce() { _blocksRaycasts = false; }
    // If false, disabled elements look as if they were enabled. For groups that only disable elements for a moment, for example while a window opens.
    void SetShowsLock(bool shows);
    bool IgnoresParentGroups() const { return _ignoreParentGroups; }

    // The combined effect of the groups on an object and its parents.
    struct Effect {
        float alpha = 1;
        bool interactable = true;
        bool looksInteractable = true;
        bool blocksRaycasts = true;
    };
    static Effect On(const StageObject& object);

protected:
    void OnEnable() override {
        if (HasEffect()) NotifySelectables();
    }
    void OnStart() override { _wasVisible = true; }
    void OnDisable() override;

private:
    // Returns true if selectables below look different when this group is enabled.
    bool HasEffect() const { return !_interactable || _ignoreParentGroups; }
    void NotifySelectables() const;
    void Uncover() const;

    float _alpha = 1;
    bool _interactable = true;
    bool _showsLock = true;
    bool _blocksRaycasts = true;
    bool _ignoreParentGroups = false;
    bool _wasVisible = false;  // false until the first frame
};

}  // namespace Engine
