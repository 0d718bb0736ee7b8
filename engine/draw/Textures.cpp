#include "engine/draw/Textures.h"
#include "engine/draw/SideBySide.h"
#include <algorithm>
#include <cstdlib>
#include <future>
#include <new>
#include <stdexcept>

namespace engine
{
struct Textures::Ahead
{
    std::vector<Noted> pictures;
    std::future<void> isDone; // declared last, so that the work ends before the pictures are destroyed
};

Textures::Textures()
{
    AddSheet();
}

Textures::~Textures() = default;

void Textures::OnClose()
{
    _ahead.clear(); // waits for the work, which draws with the glyphs
}

void Textures::AddSheet()
{
    // calloc only reserves the memory: what is never written to costs nothing.
    auto* const memory =
        static_cast<Pixel*>(std::calloc(static_cast<std::size_t>(Sheet::Size) * (Sheet::Size + 2), sizeof(Pixel)));
    if (!memory) throw std::bad_alloc();
    _sheets.push_back({{memory, std::free}, memory + Sheet::Size, {}});
    _shelves.push_back({static_cast<TextureId>(_sheets.size()), 0, 2, Sheet::Size});
    _top = 2;
    for (int y = 0; y < 2; y++) std::fill_n(&_sheets.back().pixels[y * Sheet::Size], 2, 0xffffffff);
    _sheets.back().added = {{0, 0, 2, 2}};
}

Textures::Shelf& Textures::ShelfFor(int width, int height)
{
    Shelf* best = nullptr;
    for (Shelf& shelf : _shelves)
        if (shelf.height >= height && shelf.used + width <= Sheet::Size && (!best || shelf.height < best->height))
            best = &shelf;
    const int rounded = (height + 7) / 8 * 8;
    if (best && best->height <= rounded * 5 / 4) return *best;

    if (_top + rounded > Sheet::Size)
    {
        if (best) return *best;
        AddSheet();
    }
    _shelves.push_back({static_cast<TextureId>(_sheets.size()), _top, rounded, 0});
    _top += rounded;
    return _shelves.back();
}

TextureRegion Textures::Known(const std::string& name) const
{
    const auto known = _named.find(name);
    return known == _named.end() ? TextureRegion{} : known->second;
}

TextureRegion Textures::Find(const std::string& name, std::function<Bitmap()> draw)
{
    if (const auto known = _named.find(name); known != _named.end()) return known->second;
    const auto isNoted = [&name](const Noted& missing) { return missing.name == name; };
    if (IsAhead(name))
        _needsAhead = true;
    else if (std::none_of(_missing.begin(), _missing.end(), isNoted))
        _missing.push_back({name, std::move(draw)});
    return {};
}

bool Textures::AddMissing()
{
    if (_missing.empty() && !_needsAhead) return false;
    auto missing = std::exchange(_missing, {});
    SideBySide(missing.size(), [&missing](std::size_t i) { missing[i].picture = missing[i].draw(); });
    Keep(missing);
    if (std::exchange(_needsAhead, false))
        for (const auto& ahead : std::exchange(_ahead, {}))
        {
            ahead->isDone.get();
            Keep(ahead->pictures);
        }
    return true;
}

bool Textures::DrawMissingAhead()
{
    const bool isWaiting = std::exchange(_needsAhead, false);
    return DrawAhead(std::exchange(_missing, {})) || isWaiting;
}

bool Textures::IsAhead(const std::string& name) const
{
    return std::any_of(_ahead.begin(), _ahead.end(), [&name](const auto& ahead) {
        return std::any_of(ahead->pictures.begin(), ahead->pictures.end(),
                           [&name](const Noted& picture) { return picture.name == name; });
    });
}

bool Textures::DrawAhead(std::vector<Noted> pictures)
{
    std::erase_if(pictures, [this](const Noted& p) { return _named.contains(p.name) || IsAhead(p.name); });
    if (pictures.empty()) return false;
    auto& ahead = *_ahead.emplace_back(std::make_unique<Ahead>(std::move(pictures)));
    ahead.isDone = std::async(std::launch::async, [&drawn = ahead.pictures] {
        SideBySide(drawn.size(), [&drawn](std::size_t i) { drawn[i].picture = drawn[i].draw(); });
    });
    return true;
}

void Textures::OnStep(Step step)
{
    if (step != Step::DeviceEvents) return;
    std::erase_if(_ahead, [this](const auto& ahead) {
        if (ahead->isDone.wait_for(std::chrono::seconds(0)) != std::future_status::ready) return false;
        ahead->isDone.get();
        Keep(ahead->pictures);
        return true;
    });
}

void Textures::Keep(const std::vector<Noted>& drawn)
{
    for (const Noted& one : drawn)
        if (!_named.contains(one.name)) _named.emplace(one.name, Add(one.picture));
}

TextureRegion Textures::Add(const Bitmap& picture)
{
    // Adds a rim that repeats the picture's own edge, so that a stretched picture doesn't fade there.
    const int width = picture.Width(), height = picture.Height();
    if (width <= 0 || height <= 0) return {};
    if (std::max(width, height) > LargestPicture) throw std::runtime_error("a picture is too large");
    Shelf& shelf = ShelfFor(width + 2, height + 2);
    Sheet& sheet = _sheets[shelf.texture - 1];
    const int left = shelf.used, bottom = shelf.bottom;
    shelf.used += width + 2;
    for (int y = 0; y < height + 2; y++)
    {
        const Pixel* from = picture.Row(height - 1 - std::clamp(y - 1, 0, height - 1));
        Pixel* to = &sheet.pixels[(bottom + y) * Sheet::Size + left];
        std::copy_n(from, width, to + 1);
        to[0] = from[0];
        to[width + 1] = from[width - 1];
    }
    sheet.added.push_back({left, bottom, width + 2, height + 2});

    constexpr float unit = 1.0f / Sheet::Size;
    return {shelf.texture,
            {static_cast<float>(left + 1) * unit, static_cast<float>(bottom + 1) * unit,
             static_cast<float>(width) * unit, static_cast<float>(height) * unit}};
}
} // namespace engine
