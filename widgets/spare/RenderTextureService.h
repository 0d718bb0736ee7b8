#pragma once
// Panels that show the live view of a camera of their own. Each draws straight to its place on the screen, without a
// texture in between; the service only limits how many do so at once, since each renders the world again.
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
    Normal = 10,  // at most 16 panels at once
    High = 20,    // at most 2
    VeryHigh = 30 // at most 1
};

// If there are too many panels, those on the lowest screens are shown; the others stay hidden until the next request.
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
    void Show(bool isShown);  // activates or deactivates the panel's object and camera too
    int CalcPriority() const; // the place of the panel's screen, from the bottom; -1 if that isn't open

    void Draw(const engine::DrawContext& context) const override;
    void OnStarted() override;
    void OnDestroyed() override;

  private:
    RenderTextureResolution _resolution = RenderTextureResolution::Normal;
    Ref<engine::Camera> _cameraForRenderTexture;
    std::vector<Ref<engine::SceneObject>> _objectsToIsolate; // on a layer of their own while the camera renders
    int _isolateLayer = -1;                                  // -1: the objects stay on theirs
    Ref<ScreenController> _parentScreenController;
    bool _isShown = false;
};
