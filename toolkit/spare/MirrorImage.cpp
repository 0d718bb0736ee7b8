#include "toolkit/spare/MirrorImage.h"

using namespace engine;

REFLECT_ENUM(ImageMirrorAxis, None, Horizontal, Vertical, Both)
REFLECT(MirrorImage, Image, Field(_mirrorOnAxis, "MirrorOnAxis"))

void MirrorImage::FillMesh(Mesh& mesh) const
{
    Image::FillMesh(mesh);
    if (mesh.vertices.empty() || (Kind() != ImageKind::Simple && Kind() != ImageKind::Sliced)) return;
    const bool across = _mirrorOnAxis == ImageMirrorAxis::Horizontal || _mirrorOnAxis == ImageMirrorAxis::Both;
    const bool upright = _mirrorOnAxis == ImageMirrorAxis::Vertical || _mirrorOnAxis == ImageMirrorAxis::Both;
    // Mirrors about the centre of the mesh, which needn't be that of the rectangle.
    const auto byX = [](const Vertex& a, const Vertex& b) { return a.position.x < b.position.x; };
    const auto byY = [](const Vertex& a, const Vertex& b) { return a.position.y < b.position.y; };
    const auto [left, right] = std::ranges::minmax(mesh.vertices, byX);
    const auto [bottom, top] = std::ranges::minmax(mesh.vertices, byY);
    for (Vertex& vertex : mesh.vertices)
    {
        if (across) vertex.position.x = left.position.x + right.position.x - vertex.position.x;
        if (upright) vertex.position.y = bottom.position.y + top.position.y - vertex.position.y;
    }
}
