#include "engine_layer/ui/MirrorImage.h"

using namespace engine;

REFLECT_ENUM(ImageMirrorAxis, None, Horizontal, Vertical, Both)
REFLECT(MirrorImage, Image, Field(_mirrorOnAxis, "MirrorOnAxis"))

void MirrorImage::FillMesh(Mesh& mesh) const
{
    Image::FillMesh(mesh);
    if (Kind() != ImageKind::Simple && Kind() != ImageKind::Sliced) return;
    const bool across = _mirrorOnAxis == ImageMirrorAxis::Horizontal || _mirrorOnAxis == ImageMirrorAxis::Both;
    const bool upright = _mirrorOnAxis == ImageMirrorAxis::Vertical || _mirrorOnAxis == ImageMirrorAxis::Both;
    const Vec2 center = Host()->LocalRect().Center();
    for (Vertex& vertex : mesh.vertices)
    {
        if (across) vertex.position.x = 2 * center.x - vertex.position.x;
        if (upright) vertex.position.y = 2 * center.y - vertex.position.y;
    }
}
