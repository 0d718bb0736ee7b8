#pragma once

// Installs the services that report on the game to its makers and the partner, with facts on player, device and build.
namespace Telemetry
{
void Install();
}
