#pragma once
// What has changed in the player's state, as the game server's replies tell it. Listeners hear it before the asking
// function goes on. The services that keep the state hear these events, and fire events of their own for everybody
// else.
//
// A new change is a member of the schema's `Updates`, and needs no more than whoever hears it:
//
//     net::Told<&gamemsg::UpdatesT::BattleMemories>::RegisterListener<&MemoryService::OnMemories>(this);
//     void MemoryService::OnMemories(net::Records<gamemsg::BattleMemoryT>& memories);
//
// An empty list, a missing record and a number below 0 aren't told. Records and lists are shared: listeners may keep the
// records, and see what earlier listeners changed in the lists.
#include "KeltoNetworking/game/envelopes_generated.h"
#include "ZorvikCore/Event.h"
#include "net/Records.h"

namespace net
{
// Events with a name come first, in the order of StateUpdates.cpp; others as they were first listened to.
using TellUpdate = void (*)(gamemsg::UpdatesT&);
void TellAlso(TellUpdate tell);

template <auto Member>
struct Told;

template <class T, T gamemsg::UpdatesT::* Member>
struct Told<Member> : Event<Told<Member>, T&>
{
    template <auto M, class L>
    static void RegisterListener(L* listener)
    {
        TellAlso(&Tell);
        Event<Told, T&>::template RegisterListener<M>(listener);
    }

    static void Tell(gamemsg::UpdatesT& updates)
    {
        T& change = updates.*Member;
        if constexpr (requires { change.empty(); })
        {
            if (change.empty()) return;
        }
        else if constexpr (std::is_arithmetic_v<T>)
        {
            if (change < 0) return;
        }
        else if (!change)
            return;
        Told::Fire(change);
    }
};

using AccountDetailsUpdated = Told<&gamemsg::UpdatesT::UpdatedAccount>;
using CampaignProgressUpdated = Told<&gamemsg::UpdatesT::UpdatedCampaigns>;
using CurrenciesUpdated = Told<&gamemsg::UpdatesT::UpdatedCurrencies>;
using TeamsUpdated = Told<&gamemsg::UpdatesT::UpdatedTeams>;
using QuestsUpdated = Told<&gamemsg::UpdatesT::UpdatedQuests>;
using QuestsReset = Told<&gamemsg::UpdatesT::ResetQuests>;
using QuestsCollected = Told<&gamemsg::UpdatesT::CollectedQuests>;
using TeamsRemoved = Told<&gamemsg::UpdatesT::RemovedTeams>;
using SeenEntitiesUpdated = Told<&gamemsg::UpdatesT::UpdatedSeenEntities>;
using LevelRunInfoUpdated = Told<&gamemsg::UpdatesT::UpdatedLevelRunInfos>;
using DynamicTimespansUpdated = Told<&gamemsg::UpdatesT::UpdatedDynamicTimespans>;
using InventoryLevelUpdated = Told<&gamemsg::UpdatesT::InventoryLevel>;

// The levels whose recorded battles can't be repeated: a hero that played in them is no longer owned.
using AutoPlayLogsDeprecatedByHeroRemoval = Told<&gamemsg::UpdatesT::AutoLogsAffectedByHeroRemoval>;

// A reward is a collectible that is still on its way.
struct NewNftTransaction : Event<NewNftTransaction>
{
};
} // namespace net
