#include "engine/assets/Assets.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include <algorithm>
#include <deque>
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>

using nlohmann::json;

namespace engine
{
void AssetSource::Report(const std::string& problem) const
{
    Logger::Warning("An asset has a mistake", Owner::Tag10, {{"address", address}, {"problem", problem}});
}

template <class F>
static void ReadWith(const AssetSource& source, F&& read)
{
    JsonReader reader;
    reader.reference = [&source](const ValueType& member, void* to, const std::string& text, const std::string&) {
        return source.assets.ReadShare(member, to, text);
    };
    read(reader);
    for (const auto& problem : reader.problems) source.Report(problem);
}

void AssetSource::Read(const ValueType& type, void* value) const
{
    ReadWith(*this, [&](JsonReader& reader) { reader.Read(type, value, json); });
}

std::vector<::Object*> AssetSource::MakeObjects(const nlohmann::json& list, const ClassInfo& base) const
{
    std::vector<::Object*> objects;
    ReadWith(*this, [&](JsonReader& reader) {
        for (const auto& from : list)
        {
            const std::string name = from.value("type", std::string());
            const ClassInfo* type = FindClass(name);
            if (!type || !type->create || !IsA(*type, base))
            {
                reader.Report(name, "there is no such " + std::string(base.name.brief));
                continue;
            }
            const Reflected made{type, type->create()};
            objects.push_back(type->asObject(made.object));
            for (const auto& [member, value] : from.items())
                if (member != "type") reader.ReadMember(made, member, value, name + "." + member);
        }
    });
    return objects;
}

Task<> Assets::NextFrameWait()
{
    return NextFrame();
}

std::vector<Assets::Kind>& Assets::Kinds()
{
    static std::vector<Kind> kinds;
    return kinds;
}

void Assets::AddKind(Kind kind)
{
    Kinds().push_back(std::move(kind));
}

void Assets::AddFolder(const std::string& folder)
{
    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (entry.is_regular_file() && entry.path().extension() == ".json") files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    for (const auto& path : files)
    {
        // NAME.KIND.json or NAME.KINDs.json
        const auto middle = path.stem();
        const std::string kindName = middle.extension().string(), name = middle.stem().string();
        if (kindName.empty()) continue;
        for (const Kind& kind : Kinds())
        {
            if (kindName.substr(1) == kind.name) AddPlace(name, kind, path.string());
            if (kindName.substr(1) == std::string(kind.name) + "s") AddFileOfMany(kind, path.string());
        }
    }
}

void Assets::AddPlace(const std::string& address, const Kind& kind, const std::string& file, const std::string& key)
{
    Place& place = _places[address];
    if (place.kind && place.file != file)
        Logger::Warning("An address is given twice", Owner::Tag10,
                        {{"address", address}, {"first", place.file}, {"second", file}});
    place = {&kind, file, key, {}};
}

void Assets::AddFileOfMany(const Kind& kind, const std::string& path)
{
    try
    {
        const auto file = ReadFile(path);
        for (const auto& [address, _] : file->items()) AddPlace(address, kind, path, address);
    }
    catch (const std::exception&)
    {
        _files.erase(path);
        Logger::Exception(std::current_exception(), "A file of assets can't be read", Owner::Tag10, {{"path", path}});
    }
}

std::shared_ptr<const json> Assets::ReadFile(const std::string& path)
{
    static std::map<std::string, std::shared_ptr<json>> shared;
    const bool isShared = !sharedFolder.empty() && path.starts_with(sharedFolder);
    auto& known = isShared ? shared[path] : _files[path];
    if (!known)
    {
        std::ifstream file(path);
        known = std::make_shared<json>(json::parse(file, nullptr, true, true));
    }
    return known;
}

static bool Fits(const std::string& pattern, std::string_view address)
{
    const auto star = pattern.find('*');
    return star != pattern.npos && address.size() >= pattern.size() - 1 &&
           address.starts_with(std::string_view(pattern).substr(0, star)) &&
           address.ends_with(std::string_view(pattern).substr(star + 1));
}

bool Assets::Exists(const std::string& address) const
{
    return _places.contains(address) ||
           std::any_of(_places.begin(), _places.end(), [&](const auto& place) { return Fits(place.first, address); });
}

// The longest that fits.
Assets::Places::iterator Assets::FindPattern(const ValueType& type, const std::string& address)
{
    auto found = _places.end();
    for (auto place = _places.begin(); place != _places.end(); ++place)
        if (place->second.kind->type == &type && Fits(place->first, address) &&
            (found == _places.end() || place->first.size() > found->first.size()))
            found = place;
    return found;
}

std::shared_ptr<Asset> Assets::LoadOfKind(const ValueType& type, const std::string& address, std::string& error)
{
    auto found = _places.find(address);
    const bool isAnyKind = &type == &TypeOf<Asset>();
    if (found == _places.end() || (found->second.kind->type != &type && !isAnyKind))
    {
        if (auto part = LoadPart(type, address, error)) return part;
        found = FindPattern(type, address);
    }
    if (found == _places.end())
    {
        error = "there is no " + std::string(type.name().brief) + " \"" + address + "\"";
        return nullptr;
    }
    Place& place = found->second;
    if (auto loaded = place.loaded.lock()) return loaded;
    if (place.isBeingMade)
    {
        error = "\"" + address + "\" needs itself";
        return nullptr;
    }
    place.isBeingMade = true;
    try
    {
        const auto file = ReadFile(place.file); // kept: an asset that it needs may fail and drop it
        auto asset = place.kind->make({found->first, place.key.empty() ? *file : file->at(place.key), *this});
        if (place.key.empty()) _files.erase(place.file);
        if (!asset) throw std::runtime_error("it can't be made");
        asset->_address = found->first;
        place.loaded = asset;
        place.isBeingMade = false;
        return asset;
    }
    catch (const std::exception& exception)
    {
        place.isBeingMade = false;
        _files.erase(place.file);
        error = "\"" + address + "\": " + exception.what();
        return nullptr;
    }
}

// "atlas[sprite]": keeps the whole.
std::shared_ptr<Asset> Assets::LoadPart(const ValueType& type, const std::string& address, std::string& error)
{
    const auto bracket = address.find('[');
    if (bracket == address.npos || !address.ends_with(']')) return nullptr;
    const auto place = _places.find(address.substr(0, bracket));
    if (place == _places.end()) return nullptr;
    const auto whole = LoadOfKind(*place->second.kind->type, place->first, error);
    Asset* part = whole ? whole->Part(type, address.substr(bracket + 1, address.size() - bracket - 2)) : nullptr;
    if (part && part->_address.empty()) part->_address = address;
    return part ? std::shared_ptr<Asset>(whole, part) : nullptr;
}

bool Assets::ReadShare(const ValueType& type, void* member, const std::string& address)
{
    const auto& kinds = Kinds();
    const auto kind = std::find_if(kinds.begin(), kinds.end(), [&](const Kind& k) { return k.share == &type; });
    if (kind == kinds.end()) return false;
    std::string error;
    const auto asset = LoadOfKind(*kind->type, address, error);
    if (!asset) Logger::Warning("An asset is missing", Owner::Tag10, {{"error", error}});
    kind->put(member, asset);
    return true;
}

std::vector<std::string> Assets::AddressesOfKind(const ValueType& type) const
{
    std::vector<std::string> addresses;
    for (const auto& [address, place] : _places)
        if (place.kind->type == &type) addresses.push_back(address);
    return addresses;
}
} // namespace engine
