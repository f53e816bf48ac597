#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/definitions/ToggleableField.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/SkillChoice.h"

namespace Engine {
class Button;
}
namespace Orvo::Adverts {
class VideoButton;
}
namespace Orvo::Currencies {
class PurchaseWithCurrencyButton;
}
namespace Orvo::Saving {
class PersistentIntVariable;
}
namespace Orvo::StateControls {
class AToggleableBehaviour;
}
namespace Orvo::Unlockables {
class IRequirement;
}

namespace Entities::Level {

class SkillDisplay;

// When the button may appear, and what it offers.
class MagicButtonConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<MagicButtonConfig>& type);

    bool Enabled = false;
    Level::SkillChoiceType SkillChoiceType = Level::SkillChoiceType::EliteClaimAll;
    float ChanceToDisplay = 0;
    int MinWaveToSpawnIn = 0;  // from 0 on
    int MaxWaveToSpawnIn = 0;  // not in this one
    std::shared_ptr<Orvo::Unlockables::IRequirement> Requirement;
    std::string AdPlacement;
    Orvo::Utils::ToggleableField<Orvo::Currencies::CurrencyAmount> CurrencyCost;
    // How often he has taken something, and how often it costs nothing.
    Engine::Ref<Orvo::Saving::PersistentIntVariable> TakenCount;
    int FreeCount = 0;

    bool IsFree() const;
};

enum class MagicButtonType { NotUsed = 0, Ad = 1, Currency = 2 };

// Once in some runs, from a wave on that chance decides, a button offers one more choice of skills for a video or a price.
class MagicButtonController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<MagicButtonController>& type);
    void Initialize(RunInstance& run);
    // What it sells, while it may still appear or be used.
    std::optional<SkillChoiceType> ChoiceOnSale() const { return _run && _config ? std::optional(_config->SkillChoiceType) : std::nullopt; }

protected:
    void OnCreate() override;
    void OnDestroy() override;

private:
    void Forget();
    void OnWaveStarted(int waveIndex);
    Engine::Task<> StayWhileCardsHelp();
    void Show(bool isThere);
    void OnClicked();
    Engine::Task<> OfferChoice();
    void Report(MagicButtonType use);
    std::shared_ptr<ASkillInstance> FindWare();

    Engine::Ref<MagicButtonConfig> _config;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
    Engine::Ref<Engine::Button> _button;
    std::shared_ptr<RunInstance> _run;
    int _displayWave = 0;
    std::shared_ptr<ASkillInstance> _ware;  // the same as often as he looks at it, until he has it
    Engine::Task<> _stay;
    Engine::Task<> _offer;
};

struct MagicButtonWindowContext {
    Engine::Ref<MagicButtonConfig> Config;
    std::shared_ptr<ASkillInstance> Ware;  // one of the cards that he will choose from
};

// Shows a card of the choice that it sells.
class MagicButtonWindow : public Orvo::View::WindowController<MagicButtonWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<MagicButtonWindow>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(Context& context) override;
    void OnWindowFocusChange(bool) override { ShowWhetherHeCanPay(); }  // he may come from the shop

private:
    void ShowWhetherHeCanPay();
    void OnVideoStarted() { SetCanBuy(false); }
    void OnVideoWatched() { Accept(MagicButtonType::Ad); }
    void OnVideoClosed(bool) { SetCanBuy(!_isAccepted); }
    void SetCanBuy(bool canBuy);
    void OnPurchased();
    void OnPurchaseFailed();
    void Accept(MagicButtonType use);

    Engine::Ref<Orvo::Adverts::VideoButton> _videoButton;
    Engine::Ref<Orvo::Currencies::PurchaseWithCurrencyButton> _currencyButton;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isPurchaseWithCurrencyAvailable;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isFree;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasEnoughCurrency;
    Engine::Ref<SkillDisplay> _ware;
    bool _isAccepted = false;
};

}  // namespace Entities::Level
