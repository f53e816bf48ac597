/*
 * A small test panel for one advert type: OnStart prepares the manager and connects the listeners,
 * a click requests an advert, and the visibility signal then updates the text.
 */
#include "engine/objects/StageObject.h"
#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "engine/ui/Text.h"
#include "framework/core/game/AGame.h"
#include "services/ads/BaseAdsManager.h"

namespace Orvo::Adverts {

// Shows an advert with each click, with its ad unit and revenue. For designers.
class AdsManagerTester : public Engine::Component {
public:
    static void Describe(Engine::TypeBuilder<AdsManagerTester>& type) {
        type.Field<&AdsManagerTester::_manager>().Needed();
        type.Field<&AdsManagerTester::_showButton>().Needed();
        type.Field<&AdsManagerTester::_text>().Needed();
        type.Field<&AdsManagerTester::_adType>();
    }

protected:
    void OnStart() override {
        if (Core::AGame::Service<IAds>() != _manager.Get()) _manager->Load({});  // the manager is already loaded if it is registered as a service
        // The type is read once here but again at each click, so changing it while running would
        // show adverts whose visibility isn't listened to.
        _manager->Signals(_adType).VisibleChange.AddListener({this, &AdsManagerTester::OnVisibleChange});
        _showButton->Clicked.AddListener({this, &AdsManagerTester::OnClicked});
    }

private:
    void OnClicked() {
        // The text changes here only on failure; on success OnVisibleChange sets it.
        if (!_manager->ShowIfReady(_adType, "showroom", false)) _text->SetText("There is none yet");
    }
    void OnVisibleChange(const std::string&, const AdInfoRef& ad, bool isVisible) {
        // Revenue is rounded to cents, so 0.0123 appears as $0.01.
        _text->SetText(fmt::format("{} {} ${:.2f}", ad->AdUnitIdentifier, isVisible ? "pays" : "has paid", ad->Revenue));
    }

    Engine::Ref<BaseAdsManager> _manager;
    Engine::Ref<Engine::Button> _showButton;
    Engine::Ref<Engine::Text> _text;
    AdType _adType = AdType::RewardedVideo;
};

}  // namespace Orvo::Adverts
