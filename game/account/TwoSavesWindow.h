#pragma once

#include "engine/ui/Text.h"
#include "framework/core/localization/TimeFormatter.h"
#include "framework/saving/containers/IPersistentDataContainer.h"
#include "framework/ui/window/WindowController.h"
#include "services/cloud/CloudCopy.h"

namespace Entities::CloudSave {

// Something of a save that tells how far it is: all numbers in it that have that name, taken together.
struct ComparedNumber {
    static void Describe(Engine::TypeBuilder<ComparedNumber>& type);
    std::int64_t In(const Orvo::CloudSave::CloudCopy& save) const;

    Orvo::Localization::EngineLocalizedString Title;
    Engine::Ref<Orvo::Saving::IPersistentDataContainer> Variable;
    std::string Member;          // none where the variable is the number
    int Added = 0;               // 1 for one that counts from 0
    bool IsAlwaysShown = false;  // also where both have the same
};

// Shows two saves of one player side by side. It closes with true for the one of this device, and with false for the other.
class TwoSavesWindow : public Orvo::View::WindowController<Orvo::CloudSave::TwoSaves> {
public:
    static void Describe(Engine::TypeBuilder<TwoSavesWindow>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(const Orvo::CloudSave::TwoSaves& saves) override;

private:
    std::string SinceWhen(const Orvo::DateTime& played, const Orvo::DateTime& now) const;

    std::vector<ComparedNumber> _numbers;
    Engine::Ref<Engine::Text> _titles, _here, _inCloud, _nameHere, _nameInCloud;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _timeFormatter;
    Orvo::Localization::EngineLocalizedString _played, _ago, _justNow, _thisDevice, _otherDevice;
};

}  // namespace Entities::CloudSave
