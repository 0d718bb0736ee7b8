#pragma once
// The screen: a window, or none. Without a window nothing is drawn until somebody asks for a picture.
//
//     auto& screen = engine->Part<Screen>();
//     screen.SetSize({1080, 1920});
//     engine->Frame();
//     screen.TakePicture().SavePng("home.png");       // what a player would see
//
// What is seen draws itself layer by layer into a list of triangles, in each frame anew. A frame that looks like the last
// one isn't shown again, and without a graphics card only what has changed is painted.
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
    void OpenWindow(const std::string& title, std::optional<int> left = {}); // throws if there is no display
    bool HasWindow() const { return _window != nullptr; }
    bool HasShown() const { return _hasShown; } // whether there was anything to see in the window yet

    // While much is being loaded, frames don't wait for the display, and only draw when a picture is due.
    void SetBusy(bool busy);

    // In pixels. A window that the player resizes changes it.
    Vec2 Size() const { return _size; }
    void SetSize(Vec2 size);
    Vec2 DisplaySize() const; // of all that a window could cover; without a window, of the picture
    void SetBackground(const Color& color) { _background = color; }

    // The window covers the whole display, as it is.
    bool IsFullScreen() const { return _isFullScreen; }
    void SetFullScreen(bool isFull);

    // `drawn` is an Object; within a layer those that came first are drawn first.
    void Add(ScreenLayer layer, IDrawn* drawn);

    // Whether the last frame showed something else there. Without a window nobody knows, and it may have.
    bool HasChangedAt(Vec2 pixel) const;

    double SecondsUnchanged() const; // of all that the window shows

    // The window has lost what it showed: other windows lay above it.
    void ShowAgain();

    // What comes into view is still incomplete: the last picture stays meanwhile, though not for long.
    void WaitWhile(Delegate<bool()> isIncomplete) { _isIncomplete = std::move(isIncomplete); }

    // Without a graphics card a picture may take several frames. None should wait before it is there.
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
    void ShowPainted();
    void PaintAnew();
    void Stretch();
    void UpdateTextures();
    void BeginCoarse();
    void EndCoarse();
    void CloseWindow();

    std::vector<Entry> _entries;
    DrawList _list;
    Vec2 _size{1080, 1920};
    Color _background{0, 0, 0, 1};
    bool _isFullScreen = false;
    SDL_Window* _window = nullptr;
    SDL_Renderer* _renderer = nullptr; // none without a graphics card
    std::vector<SDL_Texture*> _textures;
    SDL_Texture* _coarse = nullptr; // what is drawn coarsely, to be stretched
    std::vector<char> _vertices;    // as SDL wants them
    Changes _changes;
    Painter _painter; // without a graphics card
    Bitmap _outgrown; // the last picture, stretched until there is one in the window's new size
    Vec2 _filled;     // that size
    Delegate<bool()> _isIncomplete;
    bool _isPainting = false, _hasShown = false, _isBusy = false;
    double _lastPicture = 0, _lastChange = 0;
};
} // namespace engine
