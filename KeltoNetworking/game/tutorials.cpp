#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/game/tutorials_tables.h"

MESSAGE(gamemsg, 264, TutorialInitRequest)
MESSAGE(gamemsg, 265, TutorialInitResponse)
MESSAGE(gamemsg, 89, GetTutorialRecordsRequest)
MESSAGE(gamemsg, 90, GetTutorialRecordsResponse)
MESSAGE(gamemsg, 126, StartTutorialRecordRequest)
MESSAGE(gamemsg, 127, StartTutorialRecordResponse)
MESSAGE(gamemsg, 128, EndTutorialRecordRequest)
MESSAGE(gamemsg, 129, EndTutorialRecordResponse)
MESSAGE(gamemsg, 138, TutorialTelemetryRequest)
MESSAGE(gamemsg, 139, TutorialTelemetryResponse)
MESSAGE(gamemsg, 136, UpdateTutorialProgressionTrackerRequest)
MESSAGE(gamemsg, 137, UpdateTutorialProgressionTrackerResponse)
