#include "engine/assets/Template.h"
#include "ZorvikCore/ClosestWord.h"
#include "ZorvikCore/Json.h"
#include "engine/scene/Layers.h"
#include "engine/ui/PlaceByShape.h"
#include <algorithm>
#include <nlohmann/json.hpp>
#include <set>
#include <stdexcept>

using nlohmann::json;

namespace engine
{
namespace
{
class TemplateReader
{
  public:
    explicit TemplateReader(const AssetSource& source) : _source(source)
    {
        _reader.reference = [this](const ValueType& type, void* member, const std::string& text,
                                   const std::string& place) {
            if (type.kind != ValueKind::Object) return _source.assets.ReadShare(type, member, text);
            _references.push_back({type, member, text, place, _object});
            return true;
        };
    }

    Owned<SceneObject> Read()
    {
        auto root = ReadObject(_source.json, nullptr);
        for (const Reference& reference : _references)
            if (!Resolve(reference, *root)) _reader.Report(reference.place, "\"" + reference.text + "\" isn't there");
        for (const auto& problem : _reader.problems) _source.Report(problem);
        return root;
    }

  private:
    struct Reference
    {
        const ValueType& type;
        void* member;
        std::string text;
        std::string place;
        SceneObject* from;
    };

    Owned<SceneObject> ReadObject(const json& from, const SceneObject* parent)
    {
        Owned<SceneObject> object;
        if (const auto address = from.find("template"); address != from.end())
        {
            const auto base = _source.assets.LoadNow<Template>(address->get<std::string>());
            if (!base) throw std::runtime_error(base.error);
            object = CopyAside(*base->Root());
            object->SetName(base->Root()->Name());
        }
        else
        {
            object = Make<SceneObject>();
            if (parent && parent->HasRect()) object->SetAnchoring({});
        }
        Fill(*object, from);
        return object;
    }

    void Fill(SceneObject& object, const json& from)
    {
        if (!from.is_object()) throw std::runtime_error("an object was expected instead of " + from.dump());
        Take(object, from, "name", [&](const json& name) { object.SetName(name.get<std::string>()); });
        Take(object, from, "active", [&](const json& active) { object.SetActive(active.get<bool>()); });
        Take(object, from, "layer", [&](const json& layer) {
            const int number = layer.is_string() ? Layers::Number(layer.get<std::string>()) : layer.get<int>();
            if (number >= 0)
                object.SetLayer(number);
            else
                _reader.Report(PathOf(object) + "layer", "there is no such layer");
        });
        Take(object, from, "tag", [&](const json& tag) { object.SetTag(tag.get<std::string>()); });
        ReadPlace(object, from);
        for (const auto& component : ListOf(object, from, "components")) ReadComponent(object, component);
        // PlaceByShape is added last: references to the object's first component must not find it.
        for (const auto& [key, shape] : {std::pair("wide", ScreenShape::Wide), std::pair("tablet", ScreenShape::Tablet),
                                         std::pair("long", ScreenShape::Long)})
            if (const auto place = from.find(key); place != from.end()) ReadPlaceOn(shape, object, *place);
        for (const auto& child : ListOf(object, from, "children")) object.AddChild(ReadObject(child, &object));
        Take(object, from, "changes", [&](const json& changes) {
            for (const auto& [path, change] : changes.items())
                if (SceneObject* changed = object.FindChild(path))
                    Fill(*changed, change);
                else
                    _reader.Report(PathOf(object) + path, "isn't there to be changed");
        });
        ReportUnknown(object, from, known);
    }

    void ReportUnknown(const SceneObject& object, const json& from, const std::vector<std::string>& words)
    {
        for (const auto& [key, _] : from.items())
            if (std::ranges::find(words, key) == words.end())
                _reader.Report(PathOf(object) + key, "unknown" + DidYouMean(key, words));
    }

    // Passes on what the text has for a key, if anything. If it doesn't fit, that is reported, and the rest is used.
    template <class F>
    void Take(const SceneObject& object, const json& from, const char* key, F&& read)
    {
        const auto value = from.find(key);
        if (value == from.end()) return;
        try
        {
            read(*value);
        }
        catch (const json::exception&)
        {
            _reader.Report(PathOf(object) + key, "can't be " + value->dump().substr(0, 100));
        }
    }

    const json& ListOf(const SceneObject& object, const json& from, const char* key)
    {
        static const json none = json::array();
        const auto found = from.find(key);
        if (found == from.end()) return none;
        if (found->is_array()) return *found;
        _reader.Report(PathOf(object) + key, "not a list");
        return none;
    }

    static inline const std::vector<std::string> known = {
        "name",     "active", "layer",   "tag",  "components", "children", "template", "changes", "anchors", "pivot",
        "position", "size",   "margins", "turn", "scale",      "wide",     "tablet",   "long",    "comment"};

    // Finds a class by name. One in the root's own namespace takes precedence over others of that name.
    const ClassInfo* FindClassHere(const std::string& name)
    {
        if (const ClassInfo* own = _namespace.empty() ? nullptr : FindClass(_namespace + "." + name)) return own;
        const ClassInfo* type = FindClass(name);
        const std::size_t dot = type ? type->name.full.rfind('.') : std::string::npos;
        if (_namespace.empty() && dot != std::string::npos && !type->name.full.starts_with("engine."))
            _namespace = type->name.full.substr(0, dot);
        return type;
    }

    void ReadComponent(SceneObject& object, const json& from)
    {
        std::string name;
        Take(object, from, "type", [&](const json& type) { name = type.get<std::string>(); });
        const std::string place = PathOf(object) + name;
        const ClassInfo* type = FindClassHere(name);
        if (!type || !type->create || !IsA(*type, Component::StaticClass()))
        {
            _reader.Report(place, IsSharedByClasses(name) ? "several classes have this name, write \"namespace.Name\""
                                                          : "there is no such component");
            return;
        }
        const auto& there = object.Components();
        const auto found = std::find_if(there.begin(), there.end(), [&](const auto& c) {
            return c->Reflect().type == type && !_read.contains(c.get());
        });
        Component* component =
            found != there.end()
                ? found->get()
                : object.AddComponent(Owned<Component>(dynamic_cast<Component*>(type->asObject(type->create()))));
        _read.insert(component);
        Take(object, from, "enabled", [&](const json& enabled) { component->SetEnabled(enabled.get<bool>()); });
        _object = &object;
        for (const auto& [member, value] : from.items())
            if (member != "type" && member != "enabled" && member != "comment")
                _reader.ReadMember(component->Reflect(), member, value, place + "." + member);
    }

    bool Resolve(const Reference& reference, SceneObject& root)
    {
        std::string path = reference.text;
        if (!path.starts_with('@')) return false;
        path.erase(0, 1);
        int skipped = 0;
        if (const auto number = path.find('#'); number != path.npos)
        {
            skipped = std::atoi(path.c_str() + number + 1) - 1;
            path.resize(number);
        }
        SceneObject* object = &root;
        if (path == "." || path.starts_with("./"))
        {
            object = reference.from;
            path.erase(0, 2);
        }
        if (!path.empty()) object = object->FindChild(path);
        if (!object) return false;
        if (reference.type.setObject(reference.member, object)) return true;
        for (const auto& component : object->Components())
            if (reference.type.setObject(reference.member, component.get()) && skipped-- == 0) return true;
        return false;
    }

    static std::string PathOf(const SceneObject& object)
    {
        return (object.Parent() ? PathOf(*object.Parent()) : std::string()) + object.Name() + "/";
    }

    static Vec3 ReadVector(const json& from, Vec3 otherwise)
    {
        for (std::size_t i = 0; i < from.size() && i < 3; i++) (&otherwise.x)[i] = from.at(i).get<float>();
        return otherwise;
    }

    // Reads the two anchors of an axis from a word such as "fill-top" or "bottom-left".
    static void ReadAxis(const std::string& word, const char* low, const char* high, const char* whole, float& min,
                         float& max)
    {
        const bool isLow = word.find(low) != word.npos, isHigh = word.find(high) != word.npos;
        const bool isFilled = word == "fill" || word.find(whole) != word.npos;
        min = isLow || isFilled ? 0.0f : isHigh ? 1.0f : 0.5f;
        max = isHigh || isFilled ? 1.0f : isLow ? 0.0f : 0.5f;
    }

    void ReadPlace(SceneObject& object, const json& from)
    {
        Take(object, from, "turn",
             [&](const json& turn) { object.SetLocalRotation(Quat::FromEulerDegrees(ReadVector(turn, {}))); });
        Take(object, from, "scale", [&](const json& scale) {
            object.SetLocalScale(scale.is_number() ? Vec3{1, 1, 1} * scale.get<float>() : ReadVector(scale, {1, 1, 1}));
        });

        const bool isRect =
            object.HasRect() || from.contains("anchors") || from.contains("size") || from.contains("margins");
        if (!isRect)
        {
            Take(object, from, "position",
                 [&](const json& position) { object.SetLocalPosition(ReadVector(position, {})); });
            return;
        }

        Anchoring a = object.GetAnchoring();
        Take(object, from, "anchors", [&](const json& anchors) {
            if (anchors.is_string())
            {
                // "fill-top" fills the width at the top, "fill-left" the height at the left.
                std::string word = anchors.get<std::string>();
                static const std::vector<std::string> words = {
                    "center",    "top",         "bottom",       "left",       "right",    "top-left",
                    "top-right", "bottom-left", "bottom-right", "fill",       "fill-top", "fill-bottom",
                    "fill-left", "fill-right",  "fill-width",   "fill-height"};
                if (std::ranges::find(words, word) == words.end())
                    _reader.Report(PathOf(object) + "anchors", "unknown" + DidYouMean(word, words));
                if (word == "fill-top" || word == "fill-bottom") word += "-width";
                if (word == "fill-left" || word == "fill-right") word += "-height";
                ReadAxis(word, "left", "right", "width", a.anchorMin.x, a.anchorMax.x);
                ReadAxis(word, "bottom", "top", "height", a.anchorMin.y, a.anchorMax.y);
            }
            else
            {
                a.anchorMin = {anchors.at(0).get<float>(), anchors.at(1).get<float>()};
                a.anchorMax = {anchors.at(2).get<float>(), anchors.at(3).get<float>()};
            }
            a.pivot = (a.anchorMin + a.anchorMax) * 0.5f;
        });
        const auto set = [&](const char* key, Vec2& value) {
            Take(object, from, key,
                 [&](const json& pair) { value = {pair.at(0).get<float>(), pair.at(1).get<float>()}; });
        };
        set("pivot", a.pivot);
        set("position", a.anchoredPosition);
        set("size", a.sizeDelta);
        object.SetAnchoring(a);
        Take(object, from, "margins", [&](const json& margins) {
            Vec2 min = object.OffsetMin(), max = object.OffsetMax();
            if (a.anchorMin.x != a.anchorMax.x) min.x = margins.at(0).get<float>(), max.x = -margins.at(2).get<float>();
            if (a.anchorMin.y != a.anchorMax.y) max.y = -margins.at(1).get<float>(), min.y = margins.at(3).get<float>();
            object.SetOffsets(min, max);
        });
        // A rectangle is flat, but may have its own depth: models can stand inside picture frames.
        Take(object, from, "position", [&](const json& position) {
            const Vec3 place = object.LocalPosition();
            if (position.size() > 2) object.SetLocalPosition({place.x, place.y, position.at(2).get<float>()});
        });
    }

    void ReadPlaceOn(ScreenShape shape, SceneObject& object, const json& from)
    {
        static const std::vector<std::string> words = {"anchors", "pivot", "position", "size", "margins", "scale"};
        ReportUnknown(object, from, words);
        const PlaceInParent usual{object.GetAnchoring(), object.LocalScale()};
        ReadPlace(object, from);
        PlaceInParent other{object.GetAnchoring(), object.LocalScale()};
        // Undoes the scale for filled sides, so that they reach as far as without it.
        const auto shrink = [](float pivot, float scale, float& min, float& max, float& size) {
            if (min == max || scale == 0) return;
            const float middle = min + (max - min) * pivot, span = (max - min) / scale;
            min = middle - span * pivot;
            max = min + span;
            size /= scale;
        };
        Anchoring& a = other.anchoring;
        shrink(a.pivot.x, other.scale.x, a.anchorMin.x, a.anchorMax.x, a.sizeDelta.x);
        shrink(a.pivot.y, other.scale.y, a.anchorMin.y, a.anchorMax.y, a.sizeDelta.y);
        object.SetAnchoring(usual.anchoring);
        object.SetLocalScale(usual.scale);
        PlaceByShape* place = object.Get<PlaceByShape>();
        (place ? place : object.Add<PlaceByShape>())->SetPlace(shape, other);
    }

    const AssetSource& _source;
    JsonReader _reader;
    std::string _namespace; // taken from the first class that has one
    std::vector<Reference> _references;
    std::set<const Component*> _read;
    SceneObject* _object = nullptr; // whose components are being read
};

const bool registered = Assets::Register<Template>(
    "template", [](const AssetSource& source) { return std::make_shared<Template>(TemplateReader(source).Read()); });
} // namespace
} // namespace engine
