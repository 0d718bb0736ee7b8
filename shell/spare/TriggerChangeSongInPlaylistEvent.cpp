#include "ZorvikCore/MainLoop.h"
#include "engine/scene/Component.h"
#include "toolkit/ui/AudioEvents.h"

// Plays the music of a screen or a scene:
//
//     { "type": "TriggerChangeSongInPlaylistEvent", "songId": "home-music", "eventType": "OnEnable" }
class TriggerChangeSongInPlaylistEvent : public engine::Component
{
    REFLECTED(TriggerChangeSongInPlaylistEvent)
  public:
    enum class EventType
    {
        OnStart,
        OnEnable // each time it is enabled
    };

    enum class PlaylistAction
    {
        ChangeMusicTrack,
        FadeIn // the same, then fades to a volume
    };

    void OnStarted() override;
    void OnEnabled() override;

  private:
    Task<> StartDelay();

    EventType _eventType = EventType::OnStart;
    PlaylistAction _playlistAction = PlaylistAction::ChangeMusicTrack;
    int _delay = 0; // seconds
    std::string _songId;
    float _crossfadeTime = 0;
    bool _restartIfPlaying = false;
    float _targetVolume = 1, _fadeTime = 1;
};

using EventType = TriggerChangeSongInPlaylistEvent::EventType;
using PlaylistAction = TriggerChangeSongInPlaylistEvent::PlaylistAction;
REFLECT_ENUM(EventType, OnStart, OnEnable)
REFLECT_ENUM(PlaylistAction, ChangeMusicTrack, FadeIn)
REFLECT(TriggerChangeSongInPlaylistEvent, engine::Component, Field(_eventType), Field(_playlistAction), Field(_delay),
        Field(_songId), Field(_crossfadeTime), Field(_restartIfPlaying), Field(_targetVolume), Field(_fadeTime))

void TriggerChangeSongInPlaylistEvent::OnStarted()
{
    if (_eventType == EventType::OnStart) StartDelay().Forget();
}

void TriggerChangeSongInPlaylistEvent::OnEnabled()
{
    if (_eventType == EventType::OnEnable) StartDelay().Forget();
}

Task<> TriggerChangeSongInPlaylistEvent::StartDelay()
{
    if (_songId.empty()) co_return;
    if (_delay > 0) co_await Delay(_delay);
    PlaylistAudioEvents::ChangeMusicTrack::Fire(_songId, _crossfadeTime, _restartIfPlaying);
    if (_playlistAction == PlaylistAction::FadeIn)
        PlaylistAudioEvents::FadeMusicTrackToVolume::Fire(_targetVolume, _fadeTime);
}
