#include "engine/types/Type.h"
#include "engine/ui/Button.h"
#include "framework/ui/view/AViewBehaviour.h"
#include "liveops/quests/QuestCategoryInstance.h"

namespace Orvo::QuestSystem {

// Claims the rewards of all quests in its categories. Only visible if there are at least two, because a single one is claimed with a tap. List
// ladders after the quests whose points they count, so that their new steps are claimed, too.
class ClaimAllQuestsButton : public View::AViewBehaviour {
public:
    static void Describe(Engine::TypeBuilder<ClaimAllQuestsButton>& type) {
        type.Base<AViewBehaviour>();
        type.Field<&ClaimAllQuestsButton::_categories>().Needed();
        type.Field<&ClaimAllQuestsButton::_button>().Needed();
    }

protected:
    void OnCreate() override {
        AViewBehaviour::OnCreate();
        _button->Clicked.AddListener({this, &ClaimAllQuestsButton::ClaimAll});
    }
    void OnShow() override {
        AViewBehaviour::OnShow();
        for (const auto& category : _categories)
            ListenWhileShown(category->RunningCategory().StateUpdated.AtEndOfFrame, {this, &ClaimAllQuestsButton::Refresh});
        Refresh();
    }

private:
    Quests FindClaimable() const {
        Quests claimable;
        for (const auto& category : _categories)
            std::ranges::copy_if(category->RunningCategory().CurrentQuests(), std::back_inserter(claimable), &AQuestInstance::IsClaimable);
        return claimable;
    }
    void Refresh() { _button->GetObject().SetActive(FindClaimable().size() >= 2); }
    void ClaimAll() {
        for (const auto& category : _categories) {
            for (const Quest& quest : Quests(category->RunningCategory().CurrentQuests())) {
                while (quest->IsClaimable() && quest->TryClaim(&_button->GetTransform())) {
                }
            }
        }
    }

    std::vector<Engine::Ref<AQuestCategoryDefinition>> _categories;
    Engine::Ref<Engine::Button> _button;
};

}  // namespace Orvo::QuestSystem
