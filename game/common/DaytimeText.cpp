#include "engine/types/Type.h"
#include "framework/core/localization/LocalizeStringEvent.h"
#include "framework/core/time/DateTime.h"
#include "framework/ui/view/AViewBehaviour.h"

namespace Entities::Global {

// Replaces the text of the LocalizeStringEvent on its object during the day, for example a wish for the night.
class DaytimeText : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<DaytimeText>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&DaytimeText::_text>();
        type.Field<&DaytimeText::_from>().Between(0, 24);
        type.Field<&DaytimeText::_until>().Between(0, 24);
    }

protected:
    void OnShow() override {
        auto* text = GetComponent<Orvo::Localization::LocalizeStringEvent>();
        if (!text) return;
        if (_nightText.IsEmpty()) _nightText = text->StringReference();
        auto hour = Orvo::DateTime::Now().ticks % std::chrono::days(1) / std::chrono::hours(1);
        text->SetTerm(hour >= _from && hour < _until ? _text : _nightText);
    }

private:
    Orvo::Localization::EngineLocalizedString _text;
    int _from = 5, _until = 17;  // the hours of the local time between which _text is shown
    Orvo::Localization::EngineLocalizedString _nightText;
};

}  // namespace Entities::Global
