#pragma once
// Events with which the interface requests sounds and music, without knowing what plays them.
#include "ZorvikCore/Event.h"
#include <string>

struct SoundRequest
{
    std::string clip;        // address; empty for none
    std::string identifier1; // the theme
    std::string identifier2; // the occasion
    float volumeMult = 1;
    float pitch = 1;
};

namespace UiAudioEvents
{
// Arguments: the sound's name, the multiplier of its volume, and its pitch.
struct SoundOnButtonPressed : Event<SoundOnButtonPressed, const std::string&, float, float>
{
};

struct SoundOnButtonPressedWithAssetReference : Event<SoundOnButtonPressedWithAssetReference, const SoundRequest&>
{
};

struct SoundOnDialogOpened : Event<SoundOnDialogOpened, const SoundRequest&>
{
};

struct SoundOnDialogClosed : Event<SoundOnDialogClosed, const SoundRequest&>
{
};

// Music in a battle, and outside. Arguments as for PlaylistAudioEvents::ChangeMusicTrack.
struct SoundOnChangedInGame : Event<SoundOnChangedInGame, const std::string&, float, bool>
{
};

struct SoundOnChangedOutGame : Event<SoundOnChangedOutGame, const std::string&, float, bool>
{
};
} // namespace UiAudioEvents

namespace PlaylistAudioEvents
{
// Arguments: the track's address, the seconds of the cross-fade, and whether a track that is already playing restarts.
struct ChangeMusicTrack : Event<ChangeMusicTrack, const std::string&, float, bool>
{
};

// Arguments: the volume to fade to, and the seconds that it takes.
struct FadeMusicTrackToVolume : Event<FadeMusicTrackToVolume, float, float>
{
};
} // namespace PlaylistAudioEvents
