#pragma once
// Panels that show what a camera of their own sees, live. Each draws into its place on the screen, so that it needs no
// picture in between; the service only says how many do so at once, since each costs a look at the world.
//
//     { "name": "Portrait", "components": [
//         { "type": "RenderTextureImage", "resolution": "High", "cameraForRenderTexture": "@./Camera" } ], "children": [
//         { "name": "Camera", "components": [ { "type": "Camera", "kind": "Overlay" } ] } ] }
#include "ZorvikCore/Services.h"
#include "engine/ui/Graphic.h"
#include "engine/world/Camera.h"
#include <map>

class RenderTextureImage;
class ScreenController;

enum class RenderTextureResolution
{
    Normal = 10,  // 16 at once
    High = 20,    // 2
    VeryHigh = 30 // 1
};

// Where there are too many panels, those on the lowest screens show; the others hide until another panel asks.
class RenderTextureService : public Service
{
  public:
    void RequestPooledMaterial(RenderTextureResolution resolution, RenderTextureImage& image);
    void ReleasePooledMaterial(RenderTextureResolution resolution, RenderTextureImage& image);

  private:
    std::map<RenderTextureResolution, std::vector<Ref<RenderTextureImage>>> _images;
};

class RenderTextureImage : public engine::Graphic
{
    REFLECTED(RenderTextureImage)
  public:
    bool IsShown() const { return _isShown; }
    void Show(bool isShown);  // switches the panel's object and camera too
    int CalcPriority() const; // the place of the panel's screen, from the bottom; -1 where that isn't open

    void Draw(const engine::DrawContext& context) const override;
    void OnStarted() override;
    void OnDestroyed() override;

  private:
    RenderTextureResolution _resolution = RenderTextureResolution::Normal;
    Ref<engine::Camera> _cameraForRenderTexture;
    std::vector<Ref<engine::SceneObject>> _objectsToIsolate; // on a layer of their own while the camera looks
    int _isolateLayer = -1;                                  // -1: the objects stay on theirs
    Ref<ScreenController> _parentScreenController;
    bool _isShown = false;
};
