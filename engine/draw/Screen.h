#pragma once
// The screen: a window, or none. Without a window nothing is drawn until somebody asks for a picture.
//
//     auto& screen = engine->Part<Screen>();
//     screen.SetSize({1080, 1920});
//     engine->Frame();
//     screen.TakePicture().SavePng("home.png");       // what a player would see
//
// In each frame, everything visible draws itself into a list of triangles, layer by layer. A frame that is identical to
// the last one isn't shown again, and without a graphics card only what has changed is painted.
#include "ZorvikCore/Delegate.h"
#include "engine/draw/Painter.h"
#include "engine/scene/EnginePart.h"
#include <optional>

struct SDL_Renderer;
struct SDL_Texture;
struct SDL_Window;

namespace engine
{
enum class ScreenLayer
{
    World,
    Interface // always last
};

struct IDrawn
{
    virtual ~IDrawn() = default;
    virtual void Draw(DrawList& list) = 0;
};

class Screen : public EnginePart
{
  public:
    // Throws if there is no display. `half` opens it in the display's left half, 0, or in the right one, 1.
    void OpenWindow(const std::string& title, std::optional<int> half = {});
    bool HasWindow() const { return _window != nullptr; }
    bool HasShown() const { return _hasShown; } // whether the window has shown anything yet

    // While much is being loaded, frames don't wait for vsync, and only draw when a picture is due.
    void SetBusy(bool busy);

    // The size in pixels, which changes when the player resizes the window.
    Vec2 Size() const { return _size; }
    void SetSize(Vec2 size);
    void SetBackground(const Color& color) { _background = color; }

    // Tells where the player types, in pixels: an input method, as for Chinese, shows its list beside that.
    void ShowTypingAt(const Rect& place);

    // Whether the window covers the whole display.
    bool IsFullScreen() const { return _isFullScreen; }
    void SetFullScreen(bool isFull);

    // Adds `drawn`, an Object. Within a layer, objects are drawn in the order in which they were added.
    void Add(ScreenLayer layer, IDrawn* drawn);

    // Whether the last frame changed the picture at this pixel. Always true without a window.
    bool HasChangedAt(Vec2 pixel) const;

    double SecondsUnchanged() const;                               // since the window's picture last changed
    std::uint32_t PicturesShown() const { return _picturesShown; } // without a window, one in each frame

    // Shows the last picture again. Call this when the window has lost it, for example below other windows.
    void ShowAgain();

    // Keeps the last picture while `isIncomplete` says that the next screen isn't ready, but only for a short time.
    void WaitWhile(Delegate<bool()> isIncomplete) { _isIncomplete = std::move(isIncomplete); }

    // Whether a picture is only partly painted. Without a graphics card, that can take several frames.
    bool IsPainting() const { return _isPainting; }

    const DrawList& MakeList();
    Bitmap TakePicture();

    void OnStep(Step step) override;
    void OnClose() override { CloseWindow(); }

  private:
    struct Entry
    {
        ScreenLayer layer;
        Ref<IDrawn> drawn;
    };

    void FillList();
    void ShowFrame();
    void Show(const DrawList& list);
    void ShowStretched();
    void ShowPainted();
    void PaintAnew();
    void Stretch();
    bool UpdateTextures(); // false if the card has no room for them
    void BeginCoarse();
    void EndCoarse();
    void LeaveCard(); // our own painter takes over
    void CloseWindow();

    std::vector<Entry> _entries;
    DrawList _list;
    Vec2 _size{1080, 1920};
    Rect _typingPlace;
    Color _background{0, 0, 0, 1};
    bool _isFullScreen = false;
    SDL_Window* _window = nullptr;
    SDL_Renderer* _renderer = nullptr; // if null, _painter paints the window
    DrawList _shown; // the card's last picture, to fill the window's new size until the next one is ready
    std::vector<SDL_Texture*> _textures;
    SDL_Texture* _coarse = nullptr; // the coarse part of the picture, to be stretched
    std::vector<char> _vertices;    // in SDL's format
    Changes _changes;
    Painter _painter; // only used without a renderer
    Bitmap _outgrown; // the last picture, stretched until there is one in the window's new size
    Vec2 _filled;     // the window's size in the last frame
    Delegate<bool()> _isIncomplete;
    bool _isPainting = false, _hasShown = false, _isBusy = false;
    double _lastPicture = 0, _lastChange = 0;
    std::uint32_t _picturesShown = 0;
};
} // namespace engine
