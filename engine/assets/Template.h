#pragma once
// Templates: trees of objects, written as text. Screens, dialogs, cells, units and effects are copies of them.
//
//     { "name": "Play", "anchors": "bottom", "size": [640, 160], "position": [0, 80],
//       "components": [ { "type": "ZorvikButton", "Sound": "click", "action": "OnPlay" } ],
//       "children": [ { "name": "Caption", "anchors": "fill", "margins": [20, 10, 20, 10],
//                       "components": [ { "type": "ZorvikText", "LocalizationKey": "btn_play" } ] },
//                     { "template": "badge-new", "name": "Badge", "active": false,
//                       "changes": { "Icon": { "components": [ { "type": "Image", "sprite": "icon-star" } ] } } } ] }
//
// - An object: "name", "active", "layer", "tag", its place, "components", "children".
// - A rectangle's place: "anchors" (center, top, bottom-left, …, fill, fill-top, fill-left, …, fill-width, fill-height,
//   or [min x, min y, max x, max y]), "pivot" (by default where the anchors are), "position", "size", and for the sides
//   that are filled "margins" [left, top, right, bottom]. Objects below a rectangle are rectangles too, unless they
//   copy a template that isn't one.
// - "wide", "tablet", "long": its place on a screen that is wider than high, an upright tablet's or a long phone's
//   (engine/ui/PlaceByShape.h).
// - A place in the world: "position" [x, y, z].
// - In both: "turn" [x, y, z] in degrees, "scale".
// - A component: "type" ("chat.PlayerInfoViewModel" where several have that name), "enabled", and its members by name.
//   Texts that begin with "@" refer to an object or component: "@Header/Title" from the template's root, "@./Title"
//   from the object itself, "@" the root; "@Title#2" is the second matching component there. Assets are named by
//   their address.
// - "template": a copy of another template, with "changes" by path. A component changes the existing one of its type,
//   if there is one.
//
// Mistakes are logged with address, object and member; the rest is used.
#include "engine/assets/Assets.h"

namespace engine
{
class Template : public Asset
{
  public:
    explicit Template(Owned<SceneObject> root) : _root(std::move(root)) {}

    // The template's root never wakes. Change it with care: every later copy will be like it.
    SceneObject* Root() const { return _root.get(); }

  private:
    Owned<SceneObject> _root;
};
} // namespace engine
