#pragma once
// Texture atlases: large sheets of pictures and glyphs, so that neighbours on the screen mostly share one and are drawn
// together. Pictures never move within them.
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
        std::unique_ptr<Pixel[], void (*)(void*)> memory; // with an extra row at both ends: filtering reads neighbours
        Pixel* pixels;                                    // in rows from the bottom; (0, 0) is white

        struct Area
        {
            int left, bottom, width, height;
        };
        mutable std::vector<Area> added; // since they were last asked for, in pixels
    };

    static constexpr int LargestPicture = Sheet::Size - 10; // limit for both width and height

    Textures();
    ~Textures() override;

    TextureRegion Add(const Bitmap& picture); // throws if it is too large

    using Noted = NotedPicture;

    // Finds a picture by name. A missing one is noted, and has no region until it has been drawn.
    TextureRegion Find(const std::string& name, std::function<Bitmap()> draw);
    TextureRegion Known(const std::string& name) const; // no region if it isn't there

    // Draws the noted pictures in parallel. Waits for those drawn ahead if one is needed. False if none is missing.
    bool AddMissing();

    // Draws the noted pictures in the background. Returns true until all of them are there.
    bool DrawMissingAhead();

    // Draws the given pictures in the background, except those that are there or being drawn. False if none is left.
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
    bool _needsAhead = false; // the frame needs a picture that is still being drawn
    std::vector<Sheet> _sheets;
    std::vector<Shelf> _shelves;
    int _top = 0; // above the latest shelf
};
} // namespace engine
