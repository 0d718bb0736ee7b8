#include "widgets/VersionText.h"
#include "ZorvikCore/ClientBuild.h"
#include "ZorvikCore/DebugCommand.h"
#include "ZorvikCore/Format.h"
#include "toolkit/ui/ZorvikButton.h"
#include "toolkit/ui/ZorvikText.h"
#include "widgets/Navigation.h"

REFLECT(VersionText, engine::Component, Method(OnDebugButton))

static bool hasOpenedMenu = false;

bool VersionText::HasOpenedMenu()
{
    return hasOpenedMenu;
}

void VersionText::OnStarted()
{
    Host()->Need<ZorvikText>().SetText(Format("v{0} - {1}", ClientBuild::version, ClientBuild::number));
}

void VersionText::OnDebugButton()
{
    if (DebugCommand::All().empty()) return;
    hasOpenedMenu = true;
    ShowRoute("ui-screen-debug_menu").Forget();
}
