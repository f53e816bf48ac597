#pragma once

#include "engine/ui/Text.h"
#include "framework/core/localization/TimeFormatter.h"
#include "framework/saving/containers/IPersistentDataContainer.h"
#include "framework/ui/window/WindowController.h"
#include "services/cloud/CloudCopy.h"

namespace Entities::CloudSave {

// A number by which the player can compare the progress of two saves, such as the player's level. It is read from Variable. If Variable contains
// several entries, the number is the sum of their fields called Member.
struct ComparedNumber {
    static void Describe(Engine::TypeBuilder<ComparedNumber>& type);
    std::int64_t In(const Orvo::CloudSave::CloudCopy& save) const;

    Orvo::Localization::EngineLocalizedString Title;
    Engine::Ref<Orvo::Saving::IPersistentDataContainer> Variable;
    std::string Member;          // empty if Variable itself is the number
    int Added = 0;               // added to the shown number; 1 if the saved number starts at 0, but players count from 1
    bool IsAlwaysShown = false;  // if false, hidden while both saves have the same value
};

// Shows two saves of one player side by side. Closes with true if the player chooses the save of this device, and with false for the other one.
class TwoSavesWindow : public Orvo::View::WindowController<Orvo::CloudSave::TwoSaves> {
public:
    static void Describe(Engine::TypeBuilder<TwoSavesWindow>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(const Orvo::CloudSave::TwoSaves& saves) override;

private:
    std::string FormatAge(const Orvo::DateTime& played, const Orvo::DateTime& now) const;

    std::vector<ComparedNumber> _numbers;
    Engine::Ref<Engine::Text> _titles, _here, _inCloud, _nameHere, _nameInCloud;
    Engine::Ref<Orvo::Localization::ATimeFormatter> _timeFormatter;
    Orvo::Localization::EngineLocalizedString _played, _ago, _justNow, _thisDevice, _otherDevice;
};

}  // namespace Entities::CloudSave
