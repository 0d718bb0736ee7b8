#include "ZorvikCore/Clock.h"
#include "engine/draw/Screen.h"
#include "engine/draw/Textures.h"
#include "engine/input/Input.h"
#include "engine/input/WindowInput.h"
#include "tests/support/Support.h"
#include <SDL.h>
#include <cstdlib>
#include <future>

using namespace engine;

namespace
{
class Ear : public Object
{
  public:
    std::string heard;

    Ear()
    {
        FrameEvent::RegisterListener<&Ear::OnFrame>(this);
        QuitRequested::RegisterListener<&Ear::OnQuit>(this);
    }

    void OnQuit() { heard += "quit "; }
    void OnFrame()
    {
        const auto& input = Engine::Current()->Part<Input>();
        for (const bool is : {input.IsButtonDown(0), input.IsButtonDown(1), input.IsKeyDown(Key::Up)})
            heard += is ? '1' : '0';
        heard += input.Typed() + input.PointerPosition().ToText() + "; ";
    }
};

// Returns the id of the open window: not every SDL begins with 1.
Uint32 WindowId()
{
    Uint32 id = 1;
    while (!SDL_GetWindowFromID(id)) id++;
    return id;
}
} // namespace

TEST(WindowTest, ReportsInput)
{
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    const auto engine = Make<Engine>();
    auto& screen = engine->Part<Screen>();
    screen.SetSize({400, 300});
    screen.OpenWindow("test");
    engine->Frame(); // handles the window's own events
    const auto ear = Make<Ear>();

    const auto push = [](SDL_Event event) { SDL_PushEvent(&event); };
    const auto button = [](Uint32 type, Uint8 which, int x, int y) {
        SDL_Event event{};
        event.button = {.type = type, .windowID = WindowId(), .button = which, .x = x, .y = y};
        return event;
    };
    push(button(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_LEFT, 100, 50));
    push(button(SDL_MOUSEBUTTONUP, SDL_BUTTON_LEFT, 100, 50));
    engine->Frame();
    engine->Frame(); // a press and its release never share a frame
    push(button(SDL_MOUSEBUTTONDOWN, SDL_BUTTON_RIGHT, 200, 300));
    SDL_Event key{};
    key.key = {.type = SDL_KEYDOWN, .keysym = {.sym = SDLK_UP}};
    push(key);
    key.key.keysym.sym = SDLK_BACKSPACE;
    push(key);
    engine->Frame();
    push({SDL_QUIT});
    engine->Frame();
    EXPECT_EQ(ear->heard, "100100, 250; 000100, 250; 011\b200, 0; quit 000200, 0; ");
    engine->Close();
}

TEST(WindowTest, ShortcutsWorkOnAGreekKeyboard)
{
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    const auto engine = Make<Engine>();
    engine->Part<Screen>().OpenWindow("test");
    engine->Frame();
    const auto& input = engine->Part<Input>();
    const auto take = [&](Uint32 type, Uint16 modifiers = 0) {
        SDL_Event event{};
        if (type == SDL_TEXTINPUT)
            event.text = {.type = type, .text = "ω"};
        else
            event.key = {.type = type, .keysym = {SDL_SCANCODE_V, 0x3C9, modifiers}};
        engine->Part<WindowInput>().Take(event);
    };
    take(SDL_KEYDOWN, KMOD_LCTRL);
    take(SDL_TEXTINPUT);
    take(SDL_KEYDOWN);
    take(SDL_TEXTINPUT);
    EXPECT_TRUE(input.IsKeyDown(Key('v')));
    EXPECT_EQ(input.Typed(), "ω");

    engine->Frame();
    take(SDL_KEYDOWN, KMOD_LCTRL);
    take(SDL_KEYUP, KMOD_LCTRL);
    take(SDL_TEXTINPUT); // from an input method, which needs no key
    EXPECT_EQ(input.Typed(), "ω");
    engine->Close();
}

TEST(WindowTest, FitsOnALowDisplay)
{
    setenv("SDL_VIDEODRIVER", "dummy", 1); // of 1024 x 768 pixels
    const auto engine = Make<Engine>();
    auto& screen = engine->Part<Screen>();
    screen.SetSize({540, 960});
    screen.OpenWindow("test");
    engine->Frame();
    EXPECT_LT(screen.Size().y, 768);
    EXPECT_GT(screen.Size().y, 650);
    EXPECT_NEAR(screen.Size().x / screen.Size().y, 540.F / 960, 0.01F);
    engine->Close();
}

TEST(WindowTest, FramesGoOnWhileANewPictureIsDrawn)
{
    struct Newcomer : Object, IDrawn
    {
        std::promise<void> mayBeDrawn;

        void Draw(DrawList& list) override
        {
            const auto region = Engine::Current()->Part<Textures>().Find("new", [this] {
                mayBeDrawn.get_future().wait();
                return Bitmap(8, 8);
            });
            list.AddQuad(region.texture, Blend::Normal, {{{0, 0}}, {{0, 50}}, {{50, 50}}, {{50, 0}}});
        }
    };

    setenv("SDL_VIDEODRIVER", "dummy", 1);
    ManualClock clock;
    const auto engine = Make<Engine>();
    auto& screen = engine->Part<Screen>();
    screen.OpenWindow("test");
    engine->Frame();
    const auto newcomer = Make<Newcomer>();
    screen.Add(ScreenLayer::Interface, newcomer.get());
    for (int i = 0; i < 3; i++) engine->Frame();
    EXPECT_FALSE(screen.HasShown());
    newcomer->mayBeDrawn.set_value();
    clock.Advance(1); // now the frame waits for it
    engine->Frame();
    EXPECT_TRUE(screen.HasShown());
    engine->Close();
}

TEST(WindowTest, KeepsItsPictureUntilTheNextOneIsComplete)
{
    struct Wall : Object, IDrawn
    {
        Color color{1, 0, 0, 1};

        void Draw(DrawList& list) override
        {
            const Vec2 size = Engine::Current()->Part<Screen>().Size();
            list.AddQuad(0, Blend::Normal,
                         {{{0, 0}, color}, {{0, size.y}, color}, {size, color}, {{size.x, 0}, color}});
        }
    };

    setenv("SDL_VIDEODRIVER", "dummy", 1);
    ManualClock clock;
    const auto engine = Make<Engine>();
    auto& screen = engine->Part<Screen>();
    screen.SetSize({100, 100});
    screen.OpenWindow("test");
    const auto wall = Make<Wall>();
    screen.Add(ScreenLayer::World, wall.get());
    SDL_Window* const window = SDL_GetWindowFromID(WindowId());
    const auto corner = [window] {
        SDL_Surface* surface = SDL_GetWindowSurface(window);
        const auto* row = static_cast<const char*>(surface->pixels) + (surface->h - 1) * surface->pitch;
        return reinterpret_cast<const Pixel*>(row)[surface->w - 1] & 0xffffff;
    };
    const auto showFrame = [&] {
        do engine->Frame();
        while (screen.IsPainting()); // on a busy machine it takes several
    };
    constexpr Pixel red = 0xff0000, green = 0x00ff00;
    clock.Advance(1);
    showFrame();
    EXPECT_EQ(corner(), red);

    bool isLoading = true;
    const auto isIncomplete = [&isLoading] { return isLoading; };
    screen.WaitWhile(isIncomplete);
    wall->color = {0, 1, 0, 1};
    showFrame();
    EXPECT_EQ(corner(), red);
    screen.SetSize({200, 300}); // the picture fills the new size, too
    showFrame();
    EXPECT_EQ(corner(), red);
    isLoading = false;
    showFrame();
    EXPECT_EQ(corner(), green);

    isLoading = true;
    screen.WaitWhile(isIncomplete);
    wall->color = {1, 0, 0, 1};
    showFrame();
    EXPECT_EQ(corner(), green);
    clock.Advance(1); // the wait has a limit
    showFrame();
    EXPECT_EQ(corner(), red);
    engine->Close();
}

TEST(WindowTest, AGraphicsCardDrawsTheSameAsThePainter)
{
#if __has_feature(address_sanitizer)
    GTEST_SKIP() << "the system's OpenGL leaks memory";
#endif
    struct Bars : Object, IDrawn
    {
        void Draw(DrawList& list) override
        {
            const auto add = [&](float x, Blend blend, Color color) {
                list.AddQuad(0, blend,
                             {{{x, 0}, color}, {{x, 100}, color}, {{x + 50, 100}, color}, {{x + 50, 0}, color}});
            };
            add(0, Blend::Normal, {1, 0, 0, 1});
            add(50, Blend::Normal, {0, 0, 1, 0.5f});
            add(25, Blend::Add, {0, 0.5f, 0, 1});
            add(60, Blend::Multiply, {0.5f, 1, 1, 1});
        }
    };
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    ManualClock clock;
    const auto engine = Make<Engine>();
    auto& screen = engine->Part<Screen>();
    screen.SetSize({100, 100});
    screen.OpenWindow("test");
    SDL_Window* const window = SDL_GL_GetCurrentWindow();
    if (!window) GTEST_SKIP() << "there is no OpenGL here";
    const auto bars = Make<Bars>();
    screen.Add(ScreenLayer::World, bars.get());
    engine->Frame();
    Bitmap expected = screen.TakePicture(), shown(100, 100);
    const auto compare = [&](int width) {
        const SDL_Rect all{0, 0, width, 100};
        ASSERT_EQ(SDL_RenderReadPixels(SDL_GetRenderer(window), &all, SDL_PIXELFORMAT_ARGB8888, shown.Row(0), 400), 0);
        for (const int x : {10, 40, 55, 70, 95})
            for (const int shift : {0, 8, 16})
                EXPECT_NEAR(shown.Row(50)[x * width / 100] >> shift & 255, expected.Row(50)[x] >> shift & 255, 2)
                    << "at " << x << " in " << width;
    };
    compare(100);

    const auto isIncomplete = [] { return true; };
    screen.WaitWhile(isIncomplete);
    screen.SetSize({50, 100}); // the picture fills the new size, too
    engine->Frame();
    compare(50);
    engine->Close();
}
