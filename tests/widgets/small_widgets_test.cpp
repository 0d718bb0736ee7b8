#include "engine/ui/Image.h"
#include "engine/ui/Rectangles.h"
#include "shell/PendingToast.h"
#include "tests/toolkit/ToolkitTest.h"
#include "toolkit/AppLoopEvents.h"
#include "toolkit/screens/ScreenDirector.h"
#include "widgets/ScrollRectHelpers.h"
#include "widgets/ThemedZorvikToggle.h"
#include "widgets/spare/GridLayout.h"
#include "widgets/spare/SmallWidgets.h"

using namespace engine;

using WidgetsTest = ToolkitTest;

TEST_F(WidgetsTest, AGridSharesWhatIsLeft)
{
    auto* grid = Open(R"({ "name": "Grid", "size": [200, 400], "components": [
        { "type": "GridLayout", "rowSpacing": 10, "columnSpacing": 10,
          "rowDefinitions": [ { "type": "Star" }, { "type": "Absolute", "value": 100 }, { "type": "Star", "value": 3 } ],
          "columnDefinitions": [ { "type": "Absolute", "value": 50 }, { "type": "Absolute", "value": 70 } ] } ], "children": [
        { "name": "Top", "size": [1, 1], "components": [ { "type": "GridLayoutParams", "columnSpan": 2 } ] },
        { "name": "Low", "size": [1, 1], "components": [ { "type": "GridLayoutParams", "row": 2, "column": 1, "margin": "5, 0, 5, 0" } ] } ] })");
    Frames(2);
    EXPECT_EQ(grid->FindChild("Top")->LocalRect().Size(), Vec2(120, 70)); // spacing within a span doesn't count
    EXPECT_EQ(grid->FindChild("Low")->LocalRect().Size(), Vec2(60, 210));
}

TEST_F(WidgetsTest, ABarNeverOverflows)
{
    auto* bar =
        Open(R"({ "name": "Bar", "size": [200, 20], "components": [ { "type": "SimpleSlider", "slider": "@Fill" } ],
        "children": [ { "name": "Fill", "anchors": "fill", "components": [ { "type": "Image" } ] } ] })");
    for (const auto& [share, width] : {std::pair(0.25f, 50.0f), std::pair(1.5f, 200.0f), std::pair(-1.0f, 0.0f)})
    {
        bar->Get<SimpleSlider>()->Set(share);
        EXPECT_EQ(bar->FindChild("Fill")->LocalRect().width, width);
    }
}

TEST_F(WidgetsTest, AHeldButtonTellsWhenItIsLeft)
{
    auto* button = Open(
        R"({ "name": "Faster", "size": [200, 200], "components": [ { "type": "Image" }, { "type": "RepeatButton" } ] })");
    std::string heard;
    button->Get<RepeatButton>()->Init([&](bool isHeld) { heard += isHeld ? "down " : "up "; });
    const Vec2 place = LocalToScreen(*button, {}).value();
    Touch(TouchPhase::Began, place);
    Touch(TouchPhase::Moved, place + Vec2{300, 0});
    Frames(2);
    EXPECT_EQ(heard, "down up ");
}

TEST_F(WidgetsTest, WhatJustFitsIsNotScrolled)
{
    auto* view = Open(R"({ "name": "View", "size": [300, 300], "components": [
        { "type": "ScrollView", "content": "@Content", "horizontal": true }, { "type": "ScrollRectHelpers" } ], "children": [
        { "name": "Content", "size": [300, 900], "children": [ { "name": "Item", "anchors": "top", "size": [100, 100] } ] } ] })");
    Frames(2);
    view->Get<ScrollRectHelpers>()->ScrollToTargetPosition(view->FindChild("Content/Item"), view, false);
    const Vec2 place = view->Get<ScrollView>()->NormalizedPosition();
    EXPECT_TRUE(std::isfinite(place.x));
    EXPECT_EQ(place.y, 1); // not beyond its edge
}

TEST_F(WidgetsTest, TheLastThemeOfAToggleStays)
{
    auto* toggle = Open(R"({ "name": "Tab", "size": [200, 80], "components": [ { "type": "Image" },
        { "type": "ThemedZorvikToggle", "ThemeName": "button-green", "staysOn": true, "vfx": "@Light" } ],
        "children": [ { "name": "Light" } ] })")
                       ->Get<ThemedZorvikToggle>();
    Frames(5);
    for (int tap = 0; tap < 2; tap++) // the second doesn't switch it off
    {
        Tap({500, 500});
        EXPECT_TRUE(toggle->Host()->FindChild("Light")->ActiveSelf());
    }
    toggle->SetTheme("button-red").Forget();
    toggle->SetTheme("button-blue").Forget();
    Frames(5);
    EXPECT_EQ(toggle->Host()->Get<Image>()->GetSprite()->Address(), "button-blue");
    toggle->SetOn(false);
    EXPECT_FALSE(toggle->Host()->FindChild("Light")->ActiveSelf());
}

TEST_F(WidgetsTest, AToastStaysWhileSomethingIsPending)
{
    auto* toast = Open(R"({ "name": "Toast", "size": [200, 80], "components": [ { "type": "GroupFader" },
        { "type": "PendingToast", "CanvasGroup": "@", "PendingContainer": "@Pending", "FinishedContainer": "@Finished" } ],
        "children": [ { "name": "Pending" }, { "name": "Finished" } ] })");
    bool isPending = true;
    toast->Get<PendingToast>()->Init([&] { return isPending; }, {"shop"});
    const auto is = [toast](float opacity, bool pending) {
        return toast->Get<GroupFader>()->Opacity() == opacity && toast->FindChild("Pending")->ActiveSelf() == pending &&
               toast->FindChild("Finished")->ActiveSelf() != pending;
    };
    ScreenDirectorEvents::ScreenDidAppear::Fire("ui-screen-home", true);
    Frames(150);
    isPending = false;
    Frames(110);
    EXPECT_TRUE(is(1, false));
    Frames(110);
    EXPECT_TRUE(is(0, false));
    isPending = true;
    Frames(110);
    EXPECT_TRUE(is(1, true));
    ScreenDirectorEvents::ScreenWillDisappear::Fire("ui-screen-shop");
    EXPECT_EQ(toast->Get<GroupFader>()->Opacity(), 0);
}

TEST_F(WidgetsTest, ATapBesideThemLeavesAWidgetSelected)
{
    auto* group = Open(R"({ "name": "Group", "size": [600, 200], "components": [
        { "type": "PreventDeselectionGroup", "initialSelection": "@Play" } ], "children": [
        { "name": "Play", "anchors": "left", "size": [200, 200], "components": [ { "type": "Image" }, { "type": "Button" } ] },
        { "name": "Leave", "anchors": "right", "size": [200, 200], "components": [ { "type": "Image" }, { "type": "Button" } ] } ] })");
    const auto& pointers = engine->Part<Pointers>();
    Frames(2);
    EXPECT_EQ(pointers.Selected(), group->FindChild("Play"));
    const auto* other = group->FindChild("Leave");
    Tap(LocalToScreen(*other, other->LocalRect().Center()).value());
    Frames(2);
    EXPECT_EQ(pointers.Selected(), other);
    Tap({5, 5});
    Frames(2);
    EXPECT_EQ(pointers.Selected(), other);
}

TEST_F(WidgetsTest, EachTapShowsACanvasOrHidesIt)
{
    auto* object = Open(R"({ "name": "Grid", "anchors": "fill", "components": [
        { "type": "Canvas" }, { "type": "ToggleCanvas", "canvas": "@" } ] })");
    const auto* shown = object->Get<Canvas>();
    Frames(2);
    EXPECT_FALSE(shown->Enabled());
    for (const bool isShown : {true, false})
    {
        Tap({5, 5});
        Frames(2);
        EXPECT_EQ(shown->Enabled(), isShown);
    }
}
