#include "engine/motion/Pose.h"
#include "ZorvikCore/Numbers.h"
#include "engine/scene/CallIn.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Graphic.h"
#include <algorithm>
#include <cmath>
#include <cstring>

namespace engine
{
namespace
{
constexpr float unknown = std::numeric_limits<float>::quiet_NaN(); // NaN differs from every value, even from itself

// Returns how many numbers a value of this type consists of; 0 if it can't be animated.
std::size_t CountNumbers(const ValueType& type)
{
    if (&type == &TypeOf<Color>()) return 4;
    if (&type == &TypeOf<Vec3>()) return 3;
    if (&type == &TypeOf<Vec2>()) return 2;
    return &type == &TypeOf<float>() || &type == &TypeOf<double>() || &type == &TypeOf<int>() ||
           &type == &TypeOf<bool>();
}

void ToNumbers(const ValueType& type, const void* value, float* numbers)
{
    if (type.kind == ValueKind::Double)
        *numbers = static_cast<float>(*static_cast<const double*>(value));
    else if (type.kind == ValueKind::Int)
        *numbers = static_cast<float>(*static_cast<const int*>(value));
    else if (type.kind == ValueKind::Bool)
        *numbers = *static_cast<const bool*>(value);
    else
        std::memcpy(numbers, value, type.size);
}

void FromNumbers(const ValueType& type, const float* numbers, void* value)
{
    if (type.kind == ValueKind::Double)
        *static_cast<double*>(value) = static_cast<double>(*numbers);
    else if (type.kind == ValueKind::Int)
        *static_cast<int*>(value) = ToInteger(std::round(*numbers));
    else if (type.kind == ValueKind::Bool)
        *static_cast<bool*>(value) = *numbers >= 0.5f;
    else
        std::memcpy(value, numbers, type.size);
}
} // namespace

int Pose::Bind(const Share<Clip>& clip)
{
    for (std::size_t i = 0; i < _clips.size(); i++)
        if (_clips[i].clip == clip) return static_cast<int>(i);

    BoundClip bound{clip, {}};
    for (const Clip::Track& track : clip->Tracks())
    {
        SceneObject* object = track.object.empty() ? &_root : _root.FindChild(track.object);
        const Property* property = object ? Find(*object, track.property) : nullptr;
        if (!property) continue;
        std::size_t first = property->first, count = property->count;
        int axis = track.axis;
        if (property->kind == Kind::Displacement)
        {
            first += track.property == "move" ? 0 : track.property == "turn" ? 3 : 6;
            count = 3;
            if (track.property == "turn" && axis < 0) axis = 2;
        }
        if (axis >= static_cast<int>(count)) continue;
        bound.tracks.push_back(
            {&track.curve, first + static_cast<std::size_t>(std::max(axis, 0)), axis < 0 ? count : 1});
    }
    _clips.push_back(std::move(bound));
    return static_cast<int>(_clips.size()) - 1;
}

const Pose::Property* Pose::Find(SceneObject& object, const std::string& name)
{
    if (name == "move" || name == "turn" || name == "scale")
    {
        constexpr float none[] = {0, 0, 0, 0, 0, 0, 1, 1, 1};
        return Add({Kind::Displacement, &object}, none, 9);
    }
    if (name == "active")
    {
        const float active = object.ActiveSelf();
        return Add({Kind::Active, &object}, &active, 1);
    }
    if (!object.HasRect()) return FindMember(object, name);
    if (name == "size") return Add({Kind::Size, &object}, &object.GetAnchoring().sizeDelta.x, 2);
    if (name == "opacity") object.GetOrAdd<GroupFader>();
    return FindMember(object, name);
}

// Finds a member by name: "fillAmount", or "Image.fillAmount".
const Pose::Property* Pose::FindMember(SceneObject& object, std::string name)
{
    const ClassInfo* type = nullptr;
    if (const auto dot = name.find('.'); dot != name.npos)
    {
        type = FindClass(std::string_view(name).substr(0, dot));
        if (!type) return nullptr;
        name.erase(0, dot + 1);
    }
    for (const auto& component : object.Components())
    {
        const Reflected whole = component->Reflect();
        if (type && !IsA(*whole.type, *type)) continue;
        void* owner = whole.object;
        const MemberInfo* member = ::FindMember(*whole.type, name, owner);
        const std::size_t count = member && member->CanWrite() ? CountNumbers(*member->type) : 0;
        if (count == 0) continue;
        float numbers[4];
        if (member->IsField())
            ToNumbers(*member->type, static_cast<char*>(owner) + member->offset, numbers);
        else
            ToNumbers(*member->type, member->get(owner).Data(), numbers);
        return Add({Kind::Member, &object, 0, 0, component.get(), member, owner}, numbers, count);
    }
    return nullptr;
}

const Pose::Property* Pose::Add(Property property, const float* rest, std::size_t count)
{
    for (const Property& known : _properties)
        if (known.kind == property.kind && known.object == property.object && known.component == property.component &&
            known.member == property.member)
            return &known;
    property.first = _values.size();
    property.count = count;
    for (auto* values : {&_rest, &_values, &_shown, &_blendFrom}) values->insert(values->end(), rest, rest + count);
    return &_properties.emplace_back(std::move(property));
}

void Pose::Begin(int clip)
{
    for (const BoundTrack& track : _clips[static_cast<std::size_t>(clip)].tracks) _shown[track.first] = unknown;
}

void Pose::Take(int clip, float time)
{
    for (const BoundTrack& track : _clips[static_cast<std::size_t>(clip)].tracks)
    {
        const float value = track.curve->At(time);
        for (std::size_t i = 0; i < track.count; i++) _values[track.first + i] = value;
    }
}

void Pose::Blend(float share)
{
    for (std::size_t i = 0; i < _values.size(); i++) _values[i] = Lerp(_blendFrom[i], _values[i], share);
}

void Pose::Show()
{
    for (std::size_t i = 0; i < _properties.size(); i++) // by index: setting a property may bind another clip
    {
        const std::size_t first = _properties[i].first, last = first + _properties[i].count;
        bool isNew = false;
        for (std::size_t k = first; k < last; k++)
        {
            isNew |= _shown[k] != _values[k];
            _shown[k] = _values[k];
        }
        if (isNew) Set(_properties[i], &_values[first]);
    }
}

void Pose::Set(const Property& property, const float* v)
{
    SceneObject* object = property.object.Get();
    if (!object) return;
    switch (property.kind)
    {
    case Kind::Displacement:
        object->Displace({{v[0], v[1], v[2]}, Quat::FromEulerDegrees({v[3], v[4], v[5]}), {v[6], v[7], v[8]}});
        break;
    case Kind::Size: object->SetSizeDelta({v[0], v[1]}); break;
    case Kind::Active: object->SetActive(*v >= 0.5f); break;
    case Kind::Member: {
        if (!property.component) break;
        const MemberInfo& member = *property.member;
        alignas(double) char value[sizeof(Color)];
        void* const place = member.IsField() ? static_cast<char*>(property.owner) + member.offset : value;
        FromNumbers(*member.type, v, place);
        if (!member.IsField())
            member.set(property.owner, value);
        else if (member.type != &TypeOf<Color>() && dynamic_cast<ILayoutElement*>(property.component.Get()))
            LayoutChanged(object);
        if (auto* animated = dynamic_cast<IAnimated*>(property.component.Get()))
            CallIn(*property.component.Get(), [animated] { animated->OnAnimated(); });
    }
    }
}
} // namespace engine
