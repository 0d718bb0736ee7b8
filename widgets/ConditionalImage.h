#pragma once
// An image that has another picture while conditions hold: a festival's, by SO_ConditionalImagesData.
//
//     { "type": "ConditionalImage", "sprite": "screen", "ImageId": "home_background" }
#include "ZorvikCore/Flow.h"
#include "engine/ui/Image.h"

class ConditionalImage : public engine::Image
{
    REFLECTED(ConditionalImage)
  public:
    void OnEnabled() override;

  private:
    Task<> Refresh();

    std::string _imageId;
    Turns _refreshes;
};
