#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/match/messages_tables.h"

MESSAGE(matchmsg, 12, PvpMessage)
MESSAGE(matchmsg, 1, LoginRequest)
MESSAGE(matchmsg, 2, LoginResponse)
MESSAGE(matchmsg, 11, FailedResponse)
MESSAGE(matchmsg, 15, SimulationUpdateMessage)
MESSAGE(matchmsg, 16, SimulationInputMessage)
MESSAGE(matchmsg, 19, BattleEndMessage)
MESSAGE(matchmsg, 25, MatchCancelledMessage)
MESSAGE(matchmsg, 26, HeartbeatRequest)
MESSAGE(matchmsg, 27, HeartbeatResponse)
MESSAGE(matchmsg, 28, LostFramesMessage)
MESSAGE(matchmsg, 29, ClientLoadedMessage)
MESSAGE(matchmsg, 30, AllClientsLoadedMessage)
MESSAGE(matchmsg, 31, ClientInLevelMessage)
MESSAGE(matchmsg, 32, SimulationInputAckMessage)
