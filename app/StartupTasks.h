#pragma once
// The program's start-up work, until there are screens that do more.
#include "app/Settings.h"
#include "engine_layer/StartupManager.h"

// Makes sure that the game can keep its files, or fails with error code 1.
class PrepareDataFolder : public StartupTask
{
  public:
    explicit PrepareDataFolder(std::string folder) : _folder(std::move(folder)) {}

    const std::string& InstallId() const { return _installId; }

  protected:
    void OnStart() override { Prepare().Forget(); }
    void OnCancel() override {}

  private:
    Task<> Prepare();

    std::string _folder, _installId;
};

// Sends log lines to the log collection, if the settings name one.
class StartRemoteLog : public StartupTask
{
  public:
    StartRemoteLog(Settings settings, PrepareDataFolder* folder)
        : StartupTask({folder}), _settings(std::move(settings)), _folder(folder)
    {
    }

  protected:
    void OnStart() override;
    void OnCancel() override {}

  private:
    Settings _settings;
    PrepareDataFolder* _folder; // of the same graph
};

// Loads every family of game data, or fails with error code 1 and the family's name.
class LoadGameData : public StartupTask
{
  public:
    int LoadingWeight() const override { return 10; }

  protected:
    void OnStart() override { Load().Forget(); }
    void OnCancel() override {}

  private:
    Task<> Load();
};
