/*
 * Fills platform-dependent data and preset sources from JSON and checks which value they hand out.
 */
#include <gtest/gtest.h>

#include "engine/json/JsonSerializer.h"
#include "engine/objects/DataSheet.h"
#include "engine/types/Type.h"
#include "framework/core/definitions/APresetSource.h"
#include "framework/core/definitions/PlatformSpecificData.h"

namespace Orvo::DataStructures {
namespace {

// Records are searched in order. The one without platforms matches nothing, and "AndroidPlayer" is
// in two records, so the earlier "A" wins. The platform running the test is in none and gets the
// default. Writing the data must give the same text again, which also fixes the order of the
// members.
TEST(PlatformSpecificData, UsesTheFirstRecordOfThePlatform) {
    PlatformSpecificData<std::string> data;
    std::string json = R"({"Default":"D","Records":[{"Data":"-","Platforms":[]},{"Data":"A","Platforms":["AndroidPlayer"]},)"
                       R"({"Data":"B","Platforms":["AndroidPlayer","WebPlayer"]}]})";
    Engine::JsonSerializer().Populate(json, data);
    EXPECT_EQ(data.GetPlatformData("AndroidPlayer"), "A");
    EXPECT_EQ(data.GetPlatformData("WebPlayer"), "B");
    EXPECT_EQ(data.GetCurrentPlatformData(), "D");
    EXPECT_EQ(Engine::JsonSerializer().Write(data), json);
}

struct Paint {
    virtual ~Paint() = default;
};
struct Preset {
    virtual ~Preset() = default;
    static void Describe(Engine::TypeBuilder<Preset>&) {}
};
// Preset and Paint are unrelated, so getting from one to the other needs a dynamic_cast, which
// works because both have virtual functions.
struct Red : Preset, Paint {
    static void Describe(Engine::TypeBuilder<Red>& type) { type.Base<Preset>(); }
};
class Sheet : public Engine::DataSheet, public IPresetSourceSO<Paint> {
public:
    Paint* Preset() const override { return nullptr; }
};
class Source : public APresetSource<Paint, Sheet, DataStructures::Preset> {
public:
    static void Describe(Engine::TypeBuilder<Source>& type) { type.Base<APresetSource>(); }
};
// The JSON below names Red in "$type", so the type has to be described before the test runs.
const Engine::Described<Red> describedRed;

TEST(APresetSource, ReturnsTheReferencedPreset) {
    Source source;
    EXPECT_EQ(source.Preset(), nullptr);
    Engine::JsonSettings designers;
    designers.form = Engine::DataForm::Fields;
    Engine::JsonSerializer(designers).Populate(R"({"source":"RefPreset","preset":{"$type":"Red"}})", source);
    EXPECT_EQ(source.Preset(), dynamic_cast<Paint*>(source.Reference().get()));
    EXPECT_NE(source.Preset(), nullptr);

    // Without a "$type" a plain Preset is created. It isn't a Paint, and that shows only when the
    // preset is asked for, not while reading.
    Source misfit;
    Engine::JsonSerializer(designers).Populate(R"({"source":"RefPreset","preset":{}})", misfit);
    EXPECT_THROW(misfit.Preset(), std::bad_cast);
}

}  // namespace
}  // namespace Orvo::DataStructures
