#include "shell/Loading.h"
#include "ZorvikCore/MainLoop.h"
#include <algorithm>

float Loading::LerpLoadPercent(float cur, float target)
{
    if (target >= 1) return 1;
    const float gap = target - cur;
    const float perSecond = gap > 0.2f ? 0.9f : gap > 0.05f ? 0.2f : 0.03f;
    return std::min(target, cur + perSecond * static_cast<float>(MainLoop::FrameTime()));
}
