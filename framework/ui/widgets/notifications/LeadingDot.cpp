#include "engine/types/Type.h"
#include "engine/ui/RectTransform.h"

namespace Orvo::NotificationIcons {

// Enlarges the first visible element of a list, such as the most important notification dot of a screen. All others have their normal size.
class LeadingDot : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<LeadingDot>& type) { type.Fields<&LeadingDot::_dots, &LeadingDot::_scale>(); }

protected:
    void OnLateFrame() override {
        bool hasFirst = false;
        for (const auto& dot : _dots) {
            if (!dot || !dot->GetObject().IsActiveInHierarchy()) continue;
            float scale = std::exchange(hasFirst, true) ? 1 : _scale;
            if (dot->LocalScale().x != scale) dot->SetLocalScale({scale, scale, 1});
        }
    }

private:
    std::vector<Engine::Ref<Engine::RectTransform>> _dots;  // the most important one first
    float _scale = 1.5f;                                    // of the first visible one
};

}  // namespace Orvo::NotificationIcons
