#include <fmt/format.h>

#include "engine/Log.h"
#include "engine/content/Assets.h"
#include "framework/saving/GlobalData.h"
#include "services/remotedata/RemoteDataManager.h"
#include "workshop/Checks.h"

namespace App {

using namespace Engine;
using namespace Orvo;

static constexpr const char* Overrides = "data/remote/overrides";

// Imports the values as the game does when it starts. All mistakes in them are logged.
static void Import(RemoteData::RemoteDataBundle bundle) {
    Data::GlobalData::Instance()->Load();  // ends at once, because all assets are loaded
    if (auto* parsers = RemoteData::DataParserDefinitionsProvider::Instance()) parsers->ImportDataBundle(std::move(bundle));
    Assets::Forget();  // because the import has changed them
}

std::vector<std::string> FindUnreadRemoteData() {
    std::vector<std::string> mistakes;
    auto* overrides = Assets::Exists(Overrides) ? Assets::Load<RemoteData::RemoteDataLocalOverrides>(Overrides) : nullptr;
    RemoteData::RemoteDataBundle bundle = overrides ? overrides->GetDataBundle() : RemoteData::RemoteDataBundle();
    if (bundle.DataEntries.empty()) return mistakes;
    constexpr std::string_view Mark = "[RemoteData] ";
    int listener = Log::AddListener([&](const LogEntry& entry) {
        if (entry.level > LogLevel::Info && entry.text.starts_with(Mark))
            mistakes.push_back(fmt::format("{}.json: {}", Overrides, entry.text.substr(Mark.size())));
    });
    Guarded(Overrides, [&] { Import(std::move(bundle)); });
    Log::RemoveListener(listener);
    return mistakes;
}

}  // namespace App
