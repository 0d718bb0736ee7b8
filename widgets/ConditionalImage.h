#pragma once
// An image that shows another sprite while the conditions in SO_ConditionalImagesData hold, as during a festival.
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
