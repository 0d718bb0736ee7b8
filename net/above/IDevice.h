#pragma once

namespace gamemsg
{
struct LoginRequestT;
}

namespace net
{
// Describes the device, its settings and the build.
class IDevice
{
  public:
    virtual ~IDevice() = default;

    // Fills in the build, the quality settings, the device without its addresses, and its tracking.
    virtual void Describe(gamemsg::LoginRequestT& request) = 0;
};
} // namespace net
