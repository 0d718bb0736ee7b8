#pragma once

// Services that tell the makers and the partner how the game goes. Gathers their facts about player, device and build.
namespace Telemetry
{
void Install();
}
