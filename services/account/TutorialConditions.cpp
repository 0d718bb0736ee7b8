#include "ZorvikCore/Services.h"
#include "services/Condition.h"
#include "services/above/ITutorials.h"

// While there is no ITutorials, no tutorial counts as completed or running.
template <auto Holds>
static std::optional<bool> Ask(const Condition::Arguments& arguments)
{
    const auto* tutorials = ServicesManager::Get<ITutorials>();
    return Holds(tutorials, arguments[0]);
}

static bool IsComplete(const ITutorials* tutorials, const std::string& id)
{
    return tutorials && tutorials->GetTutorialRecords(id) > 0;
}

static bool IsNotComplete(const ITutorials* tutorials, const std::string& id)
{
    return !tutorials || tutorials->IsTutorialNotComplete(id);
}

static bool IsRunning(const ITutorials* tutorials, const std::string& id)
{
    return tutorials && tutorials->IsTutorialRunning(id);
}

static const Condition conditions[] = {{"tutorial_complete", 1, &Ask<&IsComplete>},
                                       {"tutorial_not_complete", 1, &Ask<&IsNotComplete>},
                                       {"tutorial_running", 1, &Ask<&IsRunning>}};
