#include "shell/Settings.h"
#include "tests/support/Support.h"
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <pwd.h>
#include <unistd.h>

// Otherwise players would be lost whenever the game is started in another folder.
TEST(MachineSettings, FilesHaveTheirPlaceWithoutTheVariableHome)
{
    if (!getpwuid(getuid())) GTEST_SKIP() << "this user has no home"; // in a container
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

TEST(MachineSettings, FilesKeepTheirPlaceIfTheSettingNamesNone)
{
    const auto file = std::filesystem::temp_directory_path() / ("kelto-settings-" + std::to_string(getpid()));
    const std::string usual = Settings::Load().DataFolder;
    setenv("KELTO_SETTINGS", file.c_str(), 1);
    for (const char* folder : {"", "~/kelto", "kelto"})
    {
        std::ofstream(file) << "{ \"DataFolder\": \"" << folder << "\" }";
        EXPECT_EQ(Settings::Load().DataFolder, usual);
    }
    unsetenv("KELTO_SETTINGS");
    std::filesystem::remove(file);
}
