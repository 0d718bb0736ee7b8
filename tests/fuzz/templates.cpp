// Fuzzes asset files. What they describe is drawn for two frames.
#include "engine/assets/Template.h"
#include "engine/draw/Screen.h"
#include "engine/scene/Engine.h"
#include "tests/fuzz/Fuzz.h"
#include "toolkit/ui/ThemeService.h"
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <unistd.h>

using namespace engine;
namespace fs = std::filesystem;

static constexpr const char* kinds[] = {"template", "theme",      "sprite",    "font",        "stylesheet",
                                        "atlas",    "material",   "clip",      "animator",    "timeline",
                                        "sound",    "spriteform", "inlineset", "fontmaterial"};
static constexpr const char* sample = "sample/assets";

namespace
{
struct Silence : ILogger
{
    void OnDestroy() override {}
    void LogConsole(std::string_view) override {}
    void LogInfo(std::string_view, Owner, ReportingMethod, const LogFields&) override {}
    void LogWarning(std::string_view, Owner, ReportingMethod, const LogFields&) override {}
    void LogError(std::string_view, Owner, ReportingMethod, const LogFields&) override {}
    void LogException(const std::exception_ptr&, std::string_view, Owner, ReportingMethod, const LogFields&) override {}
};
} // namespace

static Engine& TheEngine()
{
    static Engine* const engine = [] { // nothing is ever torn down
        ServicesManager::Share(Make<EventManager>().release());
        ServicesManager::Share(Make<Logger>().release())->AddLogger(std::make_shared<Silence>());
        ServicesManager::Share(Make<ThemeService>().release());
        auto made = Make<Engine>();
        auto& assets = made->Part<Assets>();
        assets.AddFolder(sample);
        static auto& loaded = *new std::vector<Share<Template>>; // keeps templates loaded for inputs that name them
        for (const std::string& address : assets.Addresses<Template>())
            if (auto one = assets.LoadNow<Template>(address)) loaded.push_back(std::move(one.result));
        made->Part<Screen>().SetSize({90, 160});
        return made.release();
    }();
    return *engine;
}

// The first letter of the input says which kind of asset follows: "a" is the first.
void Try(std::string_view input)
{
    if (input.empty() || input[0] < 'a' || input[0] >= 'a' + static_cast<char>(std::size(kinds))) return;
    static const fs::path folder = fs::temp_directory_path() / ("kelto-fuzz-" + std::to_string(getpid()));
    Engine& engine = TheEngine();
    auto& assets = engine.Part<Assets>();
    fs::create_directories(folder);
    std::ofstream(folder / ("tried." + std::string(kinds[input[0] - 'a']) + ".json"), std::ios::binary)
        << input.substr(1);
    assets.AddFolder(folder);
    const auto loaded = assets.LoadNow<Asset>("tried");
    fs::remove_all(folder);
    if (const auto* made = dynamic_cast<const Template*>(loaded.result.get()))
    {
        SceneObject* object = Copy(*made->Root());
        for (int frame = 0; frame < 2; frame++) engine.Frame();
        Destroy(object);
    }
    engine.Frame();
}

// Returns the sample's smaller assets. Files of many kinds hold several.
std::vector<std::string> Examples()
{
    std::vector<std::string> examples;
    for (const auto& file : fs::recursive_directory_iterator(sample, fs::directory_options::follow_directory_symlink))
        for (std::size_t kind = 0; kind < std::size(kinds); kind++)
        {
            const std::string path = file.path(), ending = "." + std::string(kinds[kind]);
            const char letter = static_cast<char>('a' + kind);
            if (!path.ends_with(ending + ".json") && !path.ends_with(ending + "s.json")) continue;
            const auto content = nlohmann::json::parse(std::ifstream(path), nullptr, true, true);
            if (path.ends_with(ending + ".json"))
                examples.push_back(letter + content.dump());
            else
                for (const auto& [name, one] : content.items()) examples.push_back(letter + one.dump());
        }
    std::erase_if(examples, [](const std::string& example) { return example.size() > 3000; });
    return examples;
}
