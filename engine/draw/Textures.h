#pragma once
// Where pictures and glyphs lie while they are drawn from: large sheets, so that neighbours on the screen mostly share
// one and are drawn together. Pictures stay where they were put.
#include "engine/draw/DrawList.h"
#include "engine/draw/TextureRegion.h"
#include "engine/scene/EnginePart.h"

namespace engine
{
class Textures : public EnginePart
{
  public:
    struct Sheet
    {
        static constexpr int Size = 4096;
        std::unique_ptr<Pixel[], void (*)(void*)> memory; // a row more on both ends: mixing looks at neighbours
        Pixel* pixels;                                    // in rows from the bottom; (0, 0) is white

        // The area that has changed since it was last asked for, in pixels.
        struct Area
        {
            int left = Size, bottom = Size, right = 0, top = 0;
        };
        mutable Area added;
    };

    static constexpr int LargestPicture = Sheet::Size - 10; // width and height

    Textures();
    ~Textures() override;

    TextureRegion Add(const Bitmap& picture); // throws if it is too large

    using Noted = NotedPicture;

    // The picture of that name. If it isn't there yet it is noted, and has no region until AddMissing has drawn it.
    TextureRegion Find(const std::string& name, std::function<Bitmap()> draw);
    TextureRegion Known(const std::string& name) const; // only if it is there

    // Draws the noted pictures, side by side, and waits for those that are being drawn ahead. False if there were none.
    bool AddMissing();

    // Draws the noted pictures while frames go on. True until all of them are there.
    bool DrawMissingAhead();

    // Draws those of the pictures that aren't there yet while frames go on. False if there are none.
    bool DrawAhead(std::vector<Noted> pictures);
    bool IsDrawingAhead() const { return !_ahead.empty(); }

    const Sheet& Get(TextureId texture) const { return _sheets.at(texture - 1); }
    std::size_t Count() const { return _sheets.size(); }

    void OnStep(Step step) override;
    void OnClose() override;

  private:
    struct Shelf
    {
        TextureId texture;
        int bottom, height, used;
    };

    Shelf& ShelfFor(int width, int height);
    void AddSheet();

    struct Ahead;

    void Keep(const std::vector<Noted>& drawn);
    bool IsAhead(const std::string& name) const;

    std::unordered_map<std::string, TextureRegion> _named;
    std::vector<Noted> _missing;
    std::vector<std::unique_ptr<Ahead>> _ahead;
    bool _needsAhead = false; // a frame can't be drawn without a picture that is in work
    std::vector<Sheet> _sheets;
    std::vector<Shelf> _shelves;
    int _top = 0; // above the latest shelf
};
} // namespace engine
