#pragma once
// The game as a new player starts it, up to the login screen.
//
//     TapOn("Options/Login/Guest");
//     AcceptTerms();
//     EXPECT_EQ(Screen(), "home");
//     StartAgain();                                    // on the same device
//
// SHOTS, SIZE and FRENCH in the environment do what they do in SampleScreensTest.h.
#include "ZorvikCore/WebRequestSender.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Rectangles.h"
#include "login/LoginScreen.h"
#include "login/LoginService.h"
#include "login/SigninSignupDialog.h"
#include "net/PlayerLaunch.h"
#include "sample/login/LocalServers.h"
#include "services/account/AccountService.h"
#include "services/heroes/HeroService.h"
#include "shell/EntryPoint.h"
#include "shell/OverlayManager.h"
#include "shell/Settings.h"
#include "tests/toolkit/ToolkitTest.h"
#include "toolkit/screens/ScreenDirector.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"

// The folder in which the device and its servers store their data; it outlives them.
struct FolderOfLogin
{
    const std::filesystem::path _data =
        std::filesystem::temp_directory_path() / ("kelto-login-" + std::to_string(getpid()));

    ~FolderOfLogin()
    {
        TheBin().Empty(); // the servers end with the engine
        std::filesystem::remove_all(_data);
    }
};

class Login : FolderOfLogin, public ToolkitTest
{
  protected:
    Login()
    {
        LocalServers::UsesSamplePlayer = false;
        float width = 1080, height = 1920;
        if (const char* size = std::getenv("SIZE")) std::sscanf(size, "%fx%f", &width, &height);
        engine->Part<engine::Screen>().SetSize({width, height});
        Settings settings = Settings::Load();
        settings.DataFolder = _data;
        settings.KeyFolder = _data / "keys";
        settings.Device.system = "Android OS 12 / API-31 (S)";
        settings.Device.insetTop = 90;
        if (std::getenv("FRENCH")) settings.Device.language = "fr";
        Settings::Use(settings);
        Start();

        // A browser that records what it is asked for.
        const auto browser = _data / "bin" / "xdg-open";
        std::filesystem::create_directories(browser.parent_path());
        std::ofstream(browser) << "#!/bin/sh\necho \"$@\" > \"$0.asked\"\n";
        std::filesystem::permissions(browser, std::filesystem::perms::owner_all);
        setenv("PATH", (browser.parent_path().string() + ":" + std::getenv("PATH")).c_str(), 1);
    }

    ~Login() override
    {
        engine->Close();
        ServicesManager::DeleteAll();
        WebRequestSender::DisposeHttpClient();
        LocalServers::UsesSamplePlayer = true;
        Settings::Use(Settings::Load());
    }

    static Task<> Enter(std::shared_ptr<bool> hasBooted)
    {
        *hasBooted = co_await EntryPoint::Boot();
        if (*hasBooted) co_await login::LoginScreen::EnterGame();
    }

    // Returns false if the boot has told the player why they can't play, or asks something.
    bool Start()
    {
        WebRequestSender::MakeHttpClient("Test-Client");
        EntryPoint::InstallServices(*engine);
        const auto hasBooted = std::make_shared<bool>();
        _entering.emplace(Enter(hasBooted));
        RunUntil([&] {
            Frame(WebRequestSender::IsIdle() ? oneFrame : 0);
            const auto* overlays = ServicesManager::Get<OverlayManager>();
            return *hasBooted || !_entering->IsRunning() || (overlays && overlays->TellsWhyNot());
        });
        Settle("start");
        return *hasBooted;
    }

    bool StartAgain()
    {
        EntryPoint::EndRun(*engine);
        ServicesManager::Share<EventManager>(_events.get());
        const bool hasBooted = Start();
        if (hasBooted) GoOnAsGuest();
        return hasBooted;
    }

    // Continues as a guest: one who hasn't won anything yet is asked again at each start.
    void GoOnAsGuest()
    {
        const bool isAsked = login::LoginScreen::IsWaitingForPlayer() && Dialog().empty();
        if (isAsked && The<AccountService>().GetLastAcceptedTermsVersion() >= 0) TapOn("Options/Login/Guest");
    }

    // Requests to a server take real time, so the test's clock waits for them.
    template <class T>
    void RunUntilDone(Task<T> task)
    {
        RunUntil([&] {
            if (task.IsRunning()) Frame(WebRequestSender::IsIdle() ? oneFrame : 0);
            return !task.IsRunning();
        });
    }

    void Settle(const char* name = nullptr)
    {
        for (double time = 0; time < 1.2 || ZorvikButton::IsPerformingAction(); time += oneFrame)
        {
            RunUntil(&WebRequestSender::IsIdle);
            Frame(oneFrame);
        }
        const char* folder = std::getenv("SHOTS");
        if (folder && name)
            engine->Part<engine::Screen>().TakePicture().SavePng(std::string(folder) + "/login-" + name + ".png");
    }

    static ScreenDirector& Director() { return The<ScreenDirector>(); }
    static std::string Screen() { return Director().GetCurrentScreenKey(); }
    static std::string Dialog() { return Director().GetCurrentDialogKey(); }

    // Finds an object on the dialog, or if there is none, on the screen.
    static engine::SceneObject* Find(const char* path)
    {
        ScreenController* top = Director().GetCurrentDialog();
        if (!top) top = Director().GetCurrentScreen();
        auto* object = top->Host()->FindChild(path);
        EXPECT_TRUE(object && object->Active()) << Dialog() << " " << path;
        return object;
    }

    // Returns the title of the overlay above all screens.
    std::string TitleAbove()
    {
        std::string title;
        engine->Walk(engine::Inactive::Skip, [&](const engine::SceneObject& object) {
            if (object.Name() == "Title")
                if (const auto* text = object.Get<ZorvikText>()) title = text->Text();
        });
        return title;
    }

    void TapOn(const char* path, const char* shot = nullptr)
    {
        if (const auto* object = Find(path)) Tap(engine::LocalToScreen(*object, object->LocalRect().Center()).value());
        Settle(shot);
    }

    static void Type(const char* path, const std::string& text)
    {
        if (auto* object = Find(path)) object->Get<engine::InputField>()->SetText(text);
    }

    void BeginAnewAsGuest()
    {
        login::LoginService::ForgetPlayer();
        StartAgain();
        TapOn("Options/Login/Guest");
        AcceptTerms();
    }

    void AcceptTerms(const std::string& as = "Guest")
    {
        TapOn("Panel/Content/Terms/Box");
        TapOn("Panel/Content/Privacy/Box", "terms");
        TapOn(("Panel/Content/Go/" + as + "/Play").c_str());
    }

    // Gets the player back into the account, with a code in place of the forgotten password.
    void GetBackIn(const char* email)
    {
        login::SigninSignupDialog::ShowSignIn();
        Settle();
        TapOn("Panel/Content/Form/SignIn/Forgot/Forgot");
        Type("Panel/Content/Email/Input", email);
        TapOn("Panel/Content/Email/Go/Send");
        Type("Panel/Content/Code/Input", "123456");
        TapOn("Panel/Content/Code/Go/Send");
        Type("Panel/Content/New/Password/Input", "Tr0ub4dor");
        Type("Panel/Content/New/Password2/Input", "Tr0ub4dor");
        TapOn("Panel/Content/New/Go/Set");
        Settle();
    }

    static std::size_t Heroes() { return The<HeroService>().GetAllOwnedHeroes().size(); }
    static std::string Account() { return The<AccountService>().GetId(); }

    // Returns the page that the device's browser was last sent to.
    std::string AskedOfBrowser()
    {
        const auto file = _data / "bin" / "xdg-open.asked";
        std::string address;
        RunUntil([&] { return std::getline(std::ifstream(file), address) && !std::ifstream(file).eof(); });
        std::filesystem::remove(file);
        return address;
    }

    void MakeTrouble(const std::string& kind)
    {
        RunUntilDone(WebRequestSender::SendHttpRequest({"GET", net::PlayerLaunch::Address() + "/trouble/" + kind}));
    }

  private:
    const Owned<LastingEvents> _events = Make<LastingEvents>();
    std::optional<Task<>> _entering;
};
