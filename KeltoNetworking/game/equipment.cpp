#include "KeltoNetworking/RegisterMessages.h"
#include "KeltoNetworking/game/equipment_tables.h"
#include "ZorvikCore/Reflect.h"

MESSAGE(gamemsg, 316, EquipmentLevelUpRequest)
MESSAGE(gamemsg, 317, EquipmentLevelUpResponse)
MESSAGE(gamemsg, 318, EquipmentAscendRequest)
MESSAGE(gamemsg, 319, EquipmentAscendResponse)
MESSAGE(gamemsg, 320, EquipmentBurnRequest)
MESSAGE(gamemsg, 321, EquipmentBurnResponse)
MESSAGE(gamemsg, 322, EquipmentEquipRequest)
MESSAGE(gamemsg, 323, EquipmentEquipResponse)
MESSAGE(gamemsg, 324, EquipmentUnequipRequest)
MESSAGE(gamemsg, 325, EquipmentUnequipResponse)

namespace gamemsg
{
REFLECT_SCHEMA_ENUM(EquipmentLevelUpResult)
} // namespace gamemsg
