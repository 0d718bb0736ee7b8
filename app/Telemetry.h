#pragma once

// Services that tell the makers and the partner how the game goes. What they say of player, device and build is
// gathered here, from everybody who knows.
namespace Telemetry
{
void Install();
}
