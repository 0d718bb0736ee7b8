#pragma once
// Events for changes of the player's state in the game server's replies, fired before the requesting function
// continues. They are for the services that keep the state; everything else listens to the events of these services.
//
// A new change is a member of the schema's `Updates`, and only needs a listener:
//
//     net::Told<&gamemsg::UpdatesT::BattleMemories>::RegisterListener<&MemoryService::OnMemories>(this);
//     void MemoryService::OnMemories(net::Records<gamemsg::BattleMemoryT>& memories);
//
// Empty lists, missing records and numbers below 0 aren't announced. Records and lists are shared: listeners may keep
// the records, and see what earlier listeners changed in the lists.
#include "KeltoNetworking/game/envelopes_generated.h"
#include "ZorvikCore/Event.h"
#include "net/Records.h"

namespace net
{
// Named events are fired first, in the order of StateUpdates.cpp; others in the order of their first listeners.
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

// Fired when a reward is a collectible that is still pending.
struct NewNftTransaction : Event<NewNftTransaction>
{
};
} // namespace net
