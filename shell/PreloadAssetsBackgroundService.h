#pragma once
// Loads what the first screens need while the login screen is still shown: themes, screens, dialogs and images, as
// listed in game data for new and for other players.
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/Services.h"
#include <vector>

namespace data
{
struct PreloadDataT;
enum class PreloadType : int;
} // namespace data

class PreloadAssetsBackgroundService : public Service
{
  public:
    explicit PreloadAssetsBackgroundService(bool isFirstLevel);

    Task<> Finished() const { return _finished.Get(); } // ends even if something failed

    int LoadingWeight() const { return _loadingWeight; }
    int LoadingWeightCompleted() const { return _weightLoaded; }

  private:
    using Load = Task<> (*)(std::string id);

    Task<> Preload();
    Task<> LoadAll(data::PreloadType type, const char* name, Load load, int location);
    Task<> Count(Task<> load, int weight);
    void Tell(const char* what, const char* status) const;

    const bool _isFirstLevel;
    std::vector<const data::PreloadDataT*> _rows; // rows that this player needs
    int _loadingWeight = 1, _weightLoaded = 0;
    int _location = 4; // for the log: the progress so far
    Completion<> _finished;
};
