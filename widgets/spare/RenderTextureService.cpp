#include "widgets/spare/RenderTextureService.h"
#include "engine/scene/Engine.h"
#include "engine/world/World.h"
#include "toolkit/StartupManager.h"
#include "toolkit/screens/ScreenDirector.h"
#include <algorithm>

using namespace engine;

REFLECT_ENUM(RenderTextureResolution, Normal, High, VeryHigh)
REFLECT(RenderTextureImage, Graphic, Field(_resolution), Field(_cameraForRenderTexture), Field(_objectsToIsolate),
        Field(_isolateLayer))

static Task<TaskResult> StartRenderTextures()
{
    ServicesManager::Set<RenderTextureService>(Make<RenderTextureService>());
    return DoneTask(TaskResult::Success());
}
static const StartStep start{"RenderTextures", &StartRenderTextures, {.after = {"boot"}}};

static std::ptrdiff_t MostAtOnce(RenderTextureResolution resolution)
{
    if (resolution == RenderTextureResolution::VeryHigh) return 1;
    return resolution == RenderTextureResolution::High ? 2 : 16;
}

void RenderTextureService::RequestPooledMaterial(RenderTextureResolution resolution, RenderTextureImage& image)
{
    auto& images = _images[resolution];
    std::erase_if(images, [](const auto& one) { return !one; });
    if (std::find(images.begin(), images.end(), &image) == images.end()) images.emplace_back(&image);
    const auto shown = std::count_if(images.begin(), images.end(), [](const auto& one) { return one->IsShown(); });
    if (image.IsShown() || shown < MostAtOnce(resolution)) return image.Show(true);

    std::sort(images.begin(), images.end(),
              [](const auto& a, const auto& b) { return a->CalcPriority() < b->CalcPriority(); });
    const auto sorted = images; // a panel that is shown or hidden may add or remove others
    for (std::size_t i = 0; i < sorted.size(); i++)
        if (sorted[i]) sorted[i]->Show(static_cast<std::ptrdiff_t>(i) < MostAtOnce(resolution));
}

void RenderTextureService::ReleasePooledMaterial(RenderTextureResolution resolution, RenderTextureImage& image)
{
    std::erase(_images[resolution], &image); // hidden panels wait until another one asks
}

void RenderTextureImage::OnStarted()
{
    _receivesPointer = false;
    _parentScreenController = Host()->GetInParents<ScreenController>();
    The<RenderTextureService>().RequestPooledMaterial(_resolution, *this);
}

void RenderTextureImage::OnDestroyed()
{
    if (auto* service = ServicesManager::Get<RenderTextureService>())
        service->ReleasePooledMaterial(_resolution, *this);
}

void RenderTextureImage::Show(bool isShown)
{
    _isShown = isShown;
    if (_cameraForRenderTexture) _cameraForRenderTexture->SetEnabled(isShown);
    Host()->SetActive(isShown);
}

int RenderTextureImage::CalcPriority() const
{
    return The<ScreenDirector>().IndexInAllStacks(_parentScreenController.Get());
}

void RenderTextureImage::Draw(const DrawContext& context) const
{
    auto* engine = Engine::Current();
    if (!_isShown || !_cameraForRenderTexture || !engine) return;
    const auto isolated = [&](auto&& change) {
        for (std::size_t i = 0; _isolateLayer >= 0 && i < _objectsToIsolate.size(); i++)
            if (_objectsToIsolate[i]) change(*_objectsToIsolate[i].Get(), i);
    };
    std::vector<int> savedLayers(_objectsToIsolate.size());
    isolated([&](SceneObject& object, std::size_t i) {
        savedLayers[i] = object.Layer();
        object.SetLayer(_isolateLayer);
    });
    const Rect rect = Host()->LocalRect();
    const Vec2 from = context.ToPixels(rect.Min()), to = context.ToPixels({rect.Right(), rect.Top()});
    const Rect pixels{from.x, from.y, to.x - from.x, to.y - from.y};
    context.list.PushClip(pixels);
    engine->Part<World>().Draw(*_cameraForRenderTexture.Get(), pixels, context.list);
    context.list.PopClip();
    isolated([&](SceneObject& object, std::size_t i) { object.SetLayer(savedLayers[i]); });
}
