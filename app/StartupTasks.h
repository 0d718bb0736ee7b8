#pragma once
// The program's start-up work, until there are screens to show.
#include "app/Settings.h"
#include "engine_layer/StartupManager.h"

// Makes sure that the game can keep its files. Fails with error code 1.
class PrepareDataFolder : public StartupTask
{
  public:
    explicit PrepareDataFolder(std::string folder) : _folder(std::move(folder)) {}

  protected:
    void OnStart() override { Prepare().Forget(); }
    void OnCancel() override {}

  private:
    Task<> Prepare();

    std::string _folder;
};

// Sends log lines to the log collection, if there is one.
class StartRemoteLog : public StartupTask
{
  public:
    StartRemoteLog(Settings settings, const std::vector<StartupTask*>& dependencies)
        : StartupTask(dependencies), _settings(std::move(settings))
    {
    }

  protected:
    void OnStart() override;
    void OnCancel() override {}

  private:
    Settings _settings;
};
