#pragma once

#include "framework/core/definitions/EnhancedDataSheet.h"
#include "framework/core/definitions/ToggleableField.h"
#include "framework/economy/currencies/CurrencyAmount.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "framework/ui/window/WindowController.h"
#include "game/level/fight/pace/TimeScaleManager.h"
#include "game/level/fight/run/RunInstance.h"
#include "game/level/fight/run/SkillChoice.h"
#include "services/Fwd.h"

namespace Entities::Level {

class SkillDisplay;

// Defines when the button may appear, and what it offers.
class MagicButtonConfig : public Orvo::Core::EnhancedDataSheet {
public:
    static void Describe(Engine::TypeBuilder<MagicButtonConfig>& type);

    bool Enabled = false;
    Level::SkillChoiceType SkillChoiceType = Level::SkillChoiceType::EliteClaimAll;
    float ChanceToDisplay = 0;
    int MinWaveToSpawnIn = 0;  // first wave in which the button can appear, counted from 0
    int MaxWaveToSpawnIn = 0;  // the button can only appear before this wave, counted from 0
    std::shared_ptr<Orvo::Unlockables::IRequirement> Requirement;
    std::string AdPlacement;
    Orvo::Utils::ToggleableField<Orvo::Currencies::CurrencyAmount> CurrencyCost;
    // TakenCount is the number of accepted offers in all runs. The first FreeCount offers are free.
    Engine::Ref<Orvo::Saving::PersistentIntVariable> TakenCount;
    int FreeCount = 0;

    bool IsFree() const;
};

enum class MagicButtonType { NotUsed = 0, Ad = 1, Currency = 2 };

// The random decisions about the button in a run. They are saved, so that a restart doesn't change them.
struct TraderVisit {
    static void Describe(Engine::TypeBuilder<TraderVisit>& type);
    int Wave = -1;                         // index of the wave in which the button appears; -1: never
    std::shared_ptr<ASkillInstance> Ware;  // the card that the player has seen in the window, or null; only replaced if it can't be offered any more
};

// A button that appears once in some runs, at a random wave. It offers an extra choice of skills for a video ad or a price.
class MagicButtonController : public Orvo::View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<MagicButtonController>& type);
    // Decides whether and when the button appears in the run. After a restart, savedVisit is the decision that was saved before.
    void Initialize(RunInstance& run, const std::optional<TraderVisit>& savedVisit = {});
    const TraderVisit& Visit() const { return _visit; }
    // Returns the type of choice that the button sells, or nullopt if Initialize has ruled the button out for this run.
    std::optional<SkillChoiceType> ChoiceOnSale() const { return _run && _config ? std::optional(_config->SkillChoiceType) : std::nullopt; }

protected:
    void OnCreate() override;

private:
    void Reset();
    void OnWaveStarted(int waveIndex);
    Engine::Task<> ShowWhileEnemiesRemain();
    void Show(bool isVisible);
    void OnClicked();
    Engine::Task<> OfferChoice();
    void Report(MagicButtonType result);
    std::shared_ptr<ASkillInstance> FindCardForSale();

    Engine::Ref<MagicButtonConfig> _config;
    Engine::Ref<Orvo::View::WindowDefinition> _window;
    Engine::Ref<Engine::Button> _button;
    std::shared_ptr<RunInstance> _run;
    Engine::Subscriptions _runSubscriptions;
    TraderVisit _visit;
    Engine::Task<> _showing;
    Engine::Task<> _offer;
};

struct MagicButtonWindowContext {
    Engine::Ref<MagicButtonConfig> Config;
    std::shared_ptr<ASkillInstance> Ware;  // one of the cards in the offered choice
};

// Sells a choice of skills and shows one of its cards.
class MagicButtonWindow : public Orvo::View::WindowController<MagicButtonWindowContext> {
public:
    static void Describe(Engine::TypeBuilder<MagicButtonWindow>& type);

protected:
    void OnCreate() override;
    void PrepareToOpenWindow(Context& context) override;
    void OnWindowFocusChange(bool) override { ShowWhetherPlayerCanPay(); }  // the player may have bought currency in the shop

private:
    void ShowWhetherPlayerCanPay();
    void SetCanBuy(bool canBuy);
    void OnPurchased();
    void Accept(MagicButtonType result);

    Engine::Ref<Orvo::Adverts::VideoButton> _videoButton;
    Engine::Ref<Orvo::Currencies::PurchaseWithCurrencyButton> _currencyButton;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isPurchaseWithCurrencyAvailable;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _isFree;
    Engine::Ref<Orvo::StateControls::AToggleableBehaviour> _hasEnoughCurrency;
    Engine::Ref<SkillDisplay> _ware;
    bool _isAccepted = false;
};

}  // namespace Entities::Level
