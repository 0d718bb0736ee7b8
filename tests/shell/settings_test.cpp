#include "shell/Settings.h"
#include "tests/support/Support.h"
#include <cstdlib>
#include <filesystem>

// Otherwise players would be lost whenever the game is started in another folder.
TEST(MachineSettings, FilesHaveTheirPlaceWithoutTheVariableHome)
{
    const std::string home = std::getenv("HOME") ? std::getenv("HOME") : "";
    unsetenv("XDG_DATA_HOME");
    for (const bool isEmpty : {false, true})
    {
        if (isEmpty)
            setenv("HOME", "", 1);
        else
            unsetenv("HOME");
        EXPECT_TRUE(std::filesystem::path(Settings::Load().DataFolder).is_absolute());
    }
    setenv("HOME", home.c_str(), 1);
}
