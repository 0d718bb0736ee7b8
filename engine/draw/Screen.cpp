#include "engine/draw/Screen.h"
#include "ZorvikCore/Clock.h"
#include "engine/draw/Textures.h"
#include "engine/input/WindowInput.h"
#include "engine/world/Quality.h"
#include <SDL.h>
#include <SDL_opengl.h>
#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <stdexcept>
#include <string_view>
#include <utility>

namespace engine
{
namespace
{
// Whether SDL or OpenGL paint on the processor, as without a graphics card. Our own painter is four times as fast, but
// only X11 can show its picture without the same slow OpenGL.
bool PaintsOnProcessor(SDL_Renderer* renderer)
{
    SDL_RendererInfo info{};
    if (SDL_GetRendererInfo(renderer, &info) != 0 || info.flags & SDL_RENDERER_SOFTWARE) return true;
    if (std::string_view(SDL_GetCurrentVideoDriver()) != "x11") return false;
    using GetString = const GLubyte*(APIENTRY*)(GLenum);
    const auto getString = reinterpret_cast<GetString>(SDL_GL_GetProcAddress("glGetString"));
    const GLubyte* name = getString ? getString(GL_RENDERER) : nullptr;
    const std::string_view card = name ? reinterpret_cast<const char*>(name) : "";
    return std::ranges::any_of(std::to_array<std::string_view>({"llvmpipe", "softpipe", "Software Rasterizer"}),
                               [card](std::string_view painter) { return card.find(painter) != card.npos; });
}

// Whether the card's memory was full for a texture, or another request, since the last call. SDL doesn't tell.
bool WasCardFull()
{
    using GetError = GLenum(APIENTRY*)();
    const auto getError = reinterpret_cast<GetError>(SDL_GL_GetProcAddress("glGetError"));
    return getError && getError() == GL_OUT_OF_MEMORY;
}
} // namespace

// The longest time that a frame may paint. A picture that takes longer is continued in the next frames, and then shown.
constexpr std::chrono::milliseconds longestPainting{10};

void Screen::SetFullScreen(bool isFull)
{
    _isFullScreen = isFull;
    if (_window) SDL_SetWindowFullscreen(_window, isFull ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0);
}

void Screen::OpenWindow(const std::string& title, std::optional<int> half)
{
    if (_window) return;
    if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) throw std::runtime_error(SDL_GetError());
    const std::string_view driver = SDL_GetCurrentVideoDriver();
    if ((driver == "offscreen" || driver == "dummy") && !std::getenv("SDL_VIDEODRIVER"))
    {
        SDL_QuitSubSystem(SDL_INIT_VIDEO); // the window would be invisible, and nobody asked for that
        throw std::runtime_error("there is no display");
    }
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    SDL_SetHint(SDL_HINT_RENDER_BATCHING, "1");
    SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1"); // input methods show unfinished words themselves
    int left = SDL_WINDOWPOS_CENTERED;
    SDL_Rect room{};
    if (SDL_GetDisplayUsableBounds(0, &room) == 0)
    {
        if (half) room.w /= 2;
        // Leaves room for the window's title, and for a panel: on Wayland, the usable bounds include it.
        const float fitting =
            0.9f * std::min(static_cast<float>(room.w) / _size.x, static_cast<float>(room.h) / _size.y);
        if (fitting > 0 && fitting < 1) _size = _size * fitting;
        if (half) left = room.x + *half * room.w + (room.w - static_cast<int>(_size.x)) / 2;
    }
    _window = SDL_CreateWindow(title.c_str(), left, SDL_WINDOWPOS_CENTERED, static_cast<int>(_size.x),
                               static_cast<int>(_size.y), SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    if (!_window)
    {
        const std::string reason = SDL_GetError(); // quitting may replace it
        SDL_QuitSubSystem(SDL_INIT_VIDEO);
        throw std::runtime_error(reason);
    }
    SetFullScreen(_isFullScreen);
    _renderer = SDL_CreateRenderer(_window, -1, SDL_RENDERER_ACCELERATED | SDL_RENDERER_PRESENTVSYNC);
    if (_renderer && PaintsOnProcessor(_renderer)) LeaveCard();
    SetBusy(_isBusy);
    Engine::Current()->Part<WindowInput>();
}

void Screen::SetBusy(bool busy)
{
    _isBusy = busy;
    if (_renderer) SDL_RenderSetVSync(_renderer, busy ? 0 : 1);
}

void Screen::LeaveCard()
{
    _textures.clear();
    _coarse = nullptr;
    SDL_DestroyRenderer(std::exchange(_renderer, nullptr)); // with its textures
    // A display that is reached through SSH, such as "localhost:10.0", shares no memory: SDL would end the program.
    const char* display = std::getenv("DISPLAY");
    const bool sharesMemory = std::string_view(SDL_GetCurrentVideoDriver()) == "x11" && display && *display == ':';
    if (sharesMemory) SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    PaintAnew();
}

void Screen::CloseWindow()
{
    if (!_window) return;
    if (_renderer) LeaveCard();
    SDL_DestroyWindow(std::exchange(_window, nullptr));
    SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Screen::SetSize(Vec2 size)
{
    _size = size;
    if (_window) SDL_SetWindowSize(_window, static_cast<int>(size.x), static_cast<int>(size.y));
}

void Screen::ShowTypingAt(const Rect& place)
{
    if (!_window || std::exchange(_typingPlace, place) == place) return;
    int width = 0, height = 0;
    SDL_GetWindowSize(_window, &width, &height);
    const float x = static_cast<float>(width) / _size.x, y = static_cast<float>(height) / _size.y;
    const SDL_Rect inWindow{static_cast<int>(place.x * x), static_cast<int>((_size.y - place.Top()) * y),
                            static_cast<int>(place.width * x), static_cast<int>(place.height * y)};
    SDL_SetTextInputRect(&inWindow);
}

void Screen::Add(ScreenLayer layer, IDrawn* drawn)
{
    const auto place =
        std::find_if(_entries.begin(), _entries.end(), [layer](const Entry& e) { return e.layer > layer; });
    _entries.insert(place, {layer, drawn});
}

void Screen::FillList()
{
    _list.Clear();
    bool isCoarse = Engine::Current()->Part<Quality>().level == 0; // all but the interface, whose texts must be legible
    for (std::size_t i = 0; i < _entries.size(); i++)
    {
        if (_entries[i].layer == ScreenLayer::Interface && std::exchange(isCoarse, false)) _list.DrawCoarsely();
        if (IDrawn* drawn = _entries[i].drawn.Get()) drawn->Draw(_list);
    }
}

const DrawList& Screen::MakeList()
{
    if (_isPainting) PaintAnew();
    do FillList();
    while (Engine::Current()->Part<Textures>().AddMissing());
    return _list;
}

Bitmap Screen::TakePicture()
{
    MakeList();
    Changes changes;
    changes.Look(_list, _size, _background);
    Painter painter;
    painter.Paint(_list, Engine::Current()->Part<Textures>(), changes, ToPixel(_background));
    return std::move(painter.Picture());
}

void Screen::OnStep(Step step)
{
    if (!_window)
    {
        _picturesShown += step == Step::Drawing;
        return;
    }
    if (step == Step::DeviceEvents)
    {
        SDL_PumpEvents(); // the window may have a new size, which all of this frame needs
        int width = 0, height = 0;
        if (_renderer)
            SDL_GetRendererOutputSize(_renderer, &width, &height);
        else // on a dense display, only newer SDLs count a surface's size in pixels
            (SDL_VERSION_ATLEAST(2, 32, 0) ? SDL_GetWindowSizeInPixels : SDL_GetWindowSize)(_window, &width, &height);
        _size = {static_cast<float>(width), static_cast<float>(height)};
        if (std::exchange(_filled, _size) != _size && !_renderer) Stretch();
    }
    if (step == Step::Drawing) ShowFrame();
}

void Screen::ShowAgain()
{
    if (_renderer || SDL_UpdateWindowSurface(_window) != 0) PaintAnew();
}

void Screen::PaintAnew()
{
    _changes.Forget();
    _painter.Stop();
    _isPainting = false;
}

void Screen::ShowFrame()
{
    if (_isPainting) return ShowPainted();
    const double waited = Clock::Seconds() - _lastPicture;
    if (_isBusy && _hasShown && waited < 1.0 / 60) return;
    FillList();
    // While new sprites and glyphs are drawn, the screen keeps its last picture for a moment, but frames go on.
    constexpr double longest = 0.25;
    const bool mayWait = waited < longest;
    if (mayWait && Engine::Current()->Part<Textures>().DrawMissingAhead()) return ShowStretched();
    if (mayWait && _isIncomplete && _isIncomplete()) return ShowStretched();
    _isIncomplete = nullptr;
    if (Engine::Current()->Part<Textures>().AddMissing()) MakeList();
    _lastPicture = Clock::Seconds();
    _picturesShown++;
    const bool isEmpty = _list.Batches().empty();
    _hasShown |= !isEmpty;
    if (isEmpty) return; // during a restart of the game, the last picture stays until there is a new one
    if (SDL_GetWindowFlags(_window) & SDL_WINDOW_MINIMIZED) return; // nobody would see it
    _changes.Look(_list, _size, _background);
    if (_changes.Areas().empty()) return;
    _lastChange = _lastPicture;
    if (!_renderer) return ShowPainted();
    Show(_list);
    std::swap(_list, _shown);
}

void Screen::ShowStretched()
{
    const Vec2 size = _changes.Size();
    if (!_renderer || size == _size || _shown.Batches().empty()) return;
    SDL_RenderSetScale(_renderer, _size.x / size.x, _size.y / size.y);
    Show(_shown);
    SDL_RenderSetScale(_renderer, 1, 1);
}

double Screen::SecondsUnchanged() const
{
    return Clock::Seconds() - _lastChange;
}

bool Screen::HasChangedAt(Vec2 pixel) const
{
    const Vec2 fromTop{pixel.x, _size.y - pixel.y};
    return !_window || std::ranges::any_of(_changes.Areas(), [&](const Rect& area) { return area.Contains(fromTop); });
}

static SDL_Surface* SurfaceOf(Bitmap& picture)
{
    return SDL_CreateRGBSurfaceWithFormatFrom(picture.Row(0), picture.Width(), picture.Height(), 32,
                                              picture.Width() * 4, SDL_PIXELFORMAT_RGB888);
}

void Screen::Stretch()
{
    PaintAnew();
    if (_outgrown.Width() == 0) _outgrown = std::exchange(_painter.Picture(), {});
    SDL_Surface* const to = SDL_GetWindowSurface(_window);
    if (_outgrown.Width() == 0 || !to) return;
    SDL_Surface* const from = SurfaceOf(_outgrown);
    SDL_BlitScaled(from, nullptr, to, nullptr);
    SDL_FreeSurface(from);
    SDL_UpdateWindowSurface(_window);
}

void Screen::ShowPainted()
{
    SDL_Surface* surface = SDL_GetWindowSurface(_window);
    const int width = static_cast<int>(_size.x), height = static_cast<int>(_size.y);
    // If the size has changed, the next frame paints the whole picture.
    if (!surface || surface->w != width || surface->h != height || _changes.Size() != _size) return PaintAnew();
    const auto until = std::chrono::steady_clock::now() + longestPainting;
    _isPainting = !_painter.Paint(_list, Engine::Current()->Part<Textures>(), _changes, ToPixel(_background), until);
    if (_isPainting) return;

    _outgrown = {};
    SDL_Surface* painted = SurfaceOf(_painter.Picture());
    std::vector<SDL_Rect> areas;
    for (const Rect& area : _changes.Areas())
    {
        SDL_Rect& to = areas.emplace_back(SDL_Rect{static_cast<int>(area.x), static_cast<int>(area.y),
                                                   static_cast<int>(area.width), static_cast<int>(area.height)});
        SDL_Rect clipped = to;
        SDL_BlitSurface(painted, &to, surface, &clipped);
    }
    SDL_FreeSurface(painted);
    SDL_UpdateWindowSurfaceRects(_window, areas.data(), static_cast<int>(areas.size()));
}

bool Screen::UpdateTextures()
{
    const auto& sheets = Engine::Current()->Part<Textures>();
    constexpr int size = Textures::Sheet::Size;
    while (_textures.size() < sheets.Count())
    {
        WasCardFull(); // forgets earlier errors
        SDL_Texture* texture =
            SDL_CreateTexture(_renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_STATIC, size, size);
        if (!texture || WasCardFull()) return false;
        _textures.push_back(texture);
    }
    for (std::size_t i = 0; i < _textures.size(); i++)
    {
        const auto& sheet = sheets.Get(static_cast<TextureId>(i + 1));
        for (const auto& [left, bottom, width, height] : std::exchange(sheet.added, {}))
        {
            const SDL_Rect rect{left, bottom, width, height};
            SDL_UpdateTexture(_textures[i], &rect, &sheet.pixels[bottom * size + left], size * 4);
        }
    }
    return true;
}

void Screen::BeginCoarse()
{
    const int width = static_cast<int>(_changes.Size().x) / 2, height = static_cast<int>(_changes.Size().y) / 2;
    int oldWidth = 0, oldHeight = 0;
    if (_coarse) SDL_QueryTexture(_coarse, nullptr, nullptr, &oldWidth, &oldHeight);
    if (oldWidth != width || oldHeight != height)
    {
        if (_coarse) SDL_DestroyTexture(_coarse);
        _coarse = SDL_CreateTexture(_renderer, SDL_PIXELFORMAT_ARGB8888, SDL_TEXTUREACCESS_TARGET, width, height);
    }
    if (!_coarse || SDL_SetRenderTarget(_renderer, _coarse) != 0) return; // then it is drawn as usual
    SDL_RenderSetScale(_renderer, 0.5f, 0.5f);
    SDL_RenderClear(_renderer);
}

void Screen::EndCoarse()
{
    if (!SDL_GetRenderTarget(_renderer)) return;
    SDL_SetRenderTarget(_renderer, nullptr);
    SDL_RenderSetClipRect(_renderer, nullptr);
    SDL_SetTextureBlendMode(_coarse, SDL_BLENDMODE_NONE);
    SDL_RenderCopy(_renderer, _coarse, nullptr, nullptr);
}

void Screen::Show(const DrawList& list)
{
    if (!UpdateTextures()) return LeaveCard(); // the next frame is painted without it
    const float height = _changes.Size().y;
    const auto byte = [](float share) { return static_cast<Uint8>(std::clamp(share, 0.0f, 1.0f) * 255 + 0.5f); };
    SDL_SetRenderDrawColor(_renderer, byte(_background.r), byte(_background.g), byte(_background.b), 255);
    SDL_RenderClear(_renderer);

    // Colours are premultiplied, so a colour without opacity adds light.
    static const SDL_BlendMode over =
        SDL_ComposeCustomBlendMode(SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD,
                                   SDL_BLENDFACTOR_ONE, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD);
    static const SDL_BlendMode multiply = SDL_ComposeCustomBlendMode(
        SDL_BLENDFACTOR_DST_COLOR, SDL_BLENDFACTOR_ONE_MINUS_SRC_ALPHA, SDL_BLENDOPERATION_ADD, SDL_BLENDFACTOR_ZERO,
        SDL_BLENDFACTOR_ONE, SDL_BLENDOPERATION_ADD);

    _vertices.resize(list.Vertices().size() * sizeof(SDL_Vertex));
    auto* const vertices = reinterpret_cast<SDL_Vertex*>(_vertices.data());
    if (list.CoarseBatches() > 0) BeginCoarse();
    for (std::size_t number = 0; number < list.Batches().size(); number++)
    {
        if (number == list.CoarseBatches()) EndCoarse();
        const DrawList::Batch& batch = list.Batches()[number];
        const std::uint32_t* indices = &list.Indices()[batch.firstIndex];
        const auto [low, high] = std::minmax_element(indices, indices + batch.indexCount);
        for (std::uint32_t i = *low; i <= *high; i++)
        {
            const Vertex& from = list.Vertices()[i];
            const float a = std::clamp(from.color.a, 0.0f, 1.0f);
            vertices[i] = {{from.position.x, height - from.position.y},
                           {byte(from.color.r * a), byte(from.color.g * a), byte(from.color.b * a),
                            batch.blend == Blend::Add ? Uint8(0) : byte(a)},
                           {from.uv.x, from.uv.y}};
        }

        if (batch.clip)
        {
            const Rect& c = *batch.clip;
            const int left = static_cast<int>(std::round(c.x)), top = static_cast<int>(std::round(height - c.Top()));
            const SDL_Rect clip{left, top, static_cast<int>(std::round(c.Right())) - left,
                                static_cast<int>(std::round(height - c.y)) - top};
            SDL_RenderSetClipRect(_renderer, &clip);
        }
        else
            SDL_RenderSetClipRect(_renderer, nullptr);

        SDL_Texture* texture = _textures[std::max(batch.texture, 1u) - 1];
        SDL_SetTextureBlendMode(texture, batch.blend == Blend::Multiply ? multiply : over);
        SDL_RenderGeometryRaw(_renderer, texture, &vertices->position.x, sizeof(SDL_Vertex), &vertices->color,
                              sizeof(SDL_Vertex), &vertices->tex_coord.x, sizeof(SDL_Vertex),
                              static_cast<int>(*high + 1), indices, static_cast<int>(batch.indexCount), 4);
    }
    EndCoarse();
    SDL_RenderPresent(_renderer);
}
} // namespace engine
