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
    for (std::size_t i = 0; i + 4 <= mesh.vertices.size(); i += 4)
    {
        // From the lower left corner clockwise.
        Vertex* quad = &mesh.vertices[i];
        const float left = quad[0].uv.x, right = quad[2].uv.x, bottom = quad[0].uv.y, top = quad[2].uv.y;
        for (Vertex* corner = quad; corner != quad + 4; corner++)
        {
            if (across) corner->uv.x = left + right - corner->uv.x;
            if (upright) corner->uv.y = bottom + top - corner->uv.y;
        }
    }
}
