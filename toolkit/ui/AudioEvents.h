#pragma once
// How the interface asks for sounds and music, without knowing who plays them.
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
// The sound's name, the multiplier of its volume, and its pitch.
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

// Arguments as of PlaylistAudioEvents::ChangeMusicTrack: the music within a battle, and outside.
struct SoundOnChangedInGame : Event<SoundOnChangedInGame, const std::string&, float, bool>
{
};

struct SoundOnChangedOutGame : Event<SoundOnChangedOutGame, const std::string&, float, bool>
{
};
} // namespace UiAudioEvents

namespace PlaylistAudioEvents
{
// The track's address, the seconds of the cross-fade, and whether a track that is playing begins anew.
struct ChangeMusicTrack : Event<ChangeMusicTrack, const std::string&, float, bool>
{
};

// The volume to fade to, and the seconds that it takes.
struct FadeMusicTrackToVolume : Event<FadeMusicTrackToVolume, float, float>
{
};
} // namespace PlaylistAudioEvents
