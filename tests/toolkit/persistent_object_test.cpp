#include "engine/scene/Engine.h"
#include "tests/support/Support.h"
#include "toolkit/PersistentObject.h"

using namespace engine;

TEST(PersistentObjects, OutliveTheirSceneButNotARestart)
{
    const auto engine = Make<Engine>();
    const auto add = [&](const char* name) { return engine->ActiveScene()->AddRoot(Make<SceneObject>(name)); };
    const Ref<SceneObject> usual = add("usual"), kept = add("kept"), hidden = add("hidden"), forever = add("forever");
    kept->Add<PersistentObject>();
    hidden->SetActive(false);
    PersistentObject::DontDestroy(hidden.Get());
    PersistentObject::DontDestroyEver(forever.Get());
    engine->Frame();
    engine->CloseScenes();
    EXPECT_FALSE(usual);
    EXPECT_TRUE(kept && hidden && forever);

    PersistentObject::DestroyAll();
    engine->Frame();
    EXPECT_FALSE(kept || hidden);
    EXPECT_TRUE(forever);
    engine->Close();
}
