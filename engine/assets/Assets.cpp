#include "engine/assets/Assets.h"
#include "ZorvikCore/ClosestWord.h"
#include "ZorvikCore/Json.h"
#include "ZorvikCore/Logger.h"
#include "ZorvikCore/MainLoop.h"
#include <algorithm>
#include <deque>
#include <filesystem>
#include <fstream>
#include <nlohmann/json.hpp>
#include <set>

using nlohmann::json;

namespace engine
{
static int complaints = 0;

static bool IsInSharedFolder(const std::string& file)
{
    return !Assets::sharedFolder.empty() && file.starts_with(Assets::sharedFolder);
}

// Whether assets of this kind need no others, or only some of the kinds listed here.
static bool StandsAlone(std::string_view kind)
{
    static const std::set<std::string_view> kinds = {"sprite", "spriteform", "atlas", "font",
                                                     "clip",   "animator",   "sound"};
    return kinds.contains(kind);
}

static void Complain(std::string_view message, const LogFields& fields)
{
    complaints++;
    Logger::Warning(message, Owner::Tag10, fields);
}

void AssetSource::Report(const std::string& problem) const
{
    Complain("An asset has a mistake", {{"address", address}, {"problem", problem}});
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

Assets::Catalogue& Assets::ChangedCatalogue()
{
    if (_catalogue.use_count() > 1) _catalogue = std::make_shared<Catalogue>(*_catalogue);
    return const_cast<Catalogue&>(*_catalogue);
}

void Assets::AddFolder(const std::string& folder)
{
    // All engines share the first one's catalogue of the shared folder, unless there were mistakes in it.
    const bool isFirst = _catalogue->places.empty(), isShared = !folder.empty() && folder == sharedFolder;
    if (isShared && sharedCatalogue)
    {
        if (isFirst) _catalogue = sharedCatalogue;
        if (_catalogue->places.contains(sharedCatalogue->places.begin()->first)) return;
    }
    const int complaintsBefore = complaints;

    std::vector<std::filesystem::path> files;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(
             folder, std::filesystem::directory_options::follow_directory_symlink))
        if (entry.is_regular_file() && entry.path().extension() == ".json") files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    for (const auto& path : files)
    {
        // The file is called NAME.KIND.json, NAME.KINDs.json or NAME.assets.json.
        const auto middle = path.stem();
        const std::string kindName = middle.extension().string(), name = middle.stem().string();
        if (kindName.empty()) continue;
        for (const Kind& kind : Kinds())
            if (kindName.substr(1) == kind.name) AddPlace(name, kind, path.string());
        AddFileOfMany(path.string(), kindName.substr(1));
    }
    for (const auto& [address, additions] : _catalogue->additions)
        if (!_catalogue->places.contains(address))
            Complain("An asset is missing",
                     {{"error", "there is no \"" + address + "\" to add to"}, {"file", additions[0].file}});
    if (isShared && isFirst && complaints == complaintsBefore) sharedCatalogue = _catalogue;
}

void Assets::AddPlace(const std::string& address, const Kind& kind, const std::string& file, const std::string& key)
{
    if (address.ends_with(" +"))
    {
        auto& additions = ChangedCatalogue().additions[address.substr(0, address.size() - 2)];
        if (std::ranges::find(additions, file, &Place::file) == additions.end())
            additions.push_back({&kind, file, key});
        return;
    }
    Place& place = ChangedCatalogue().places[address];
    if (place.kind && place.file != file)
        Complain("An address is given twice", {{"address", address}, {"first", place.file}, {"second", file}});
    place = {&kind, file, key};
    _made.erase(address);
}

static bool IsPluralOf(std::string_view kind, std::string_view kinds)
{
    return kinds.starts_with(kind) && kinds.substr(kind.size()) == (kind.ends_with('s') ? "es" : "s");
}

// Adds the assets in "x.sprites.json", or in "x.assets.json", which has such a part for each kind.
void Assets::AddFileOfMany(const std::string& path, const std::string& kinds)
{
    const auto kind = std::ranges::find_if(Kinds(), [&](const Kind& one) { return IsPluralOf(one.name, kinds); });
    const auto complain = [&path](const std::string& name, bool isSure) {
        std::vector<std::string> known;
        for (const Kind& one : Kinds())
            for (const char* end : {one.name.ends_with('s') ? "es" : "s", ""})
                known.push_back(std::string(one.name) + end);
        const std::string meant = DidYouMean(name, known);
        if (isSure || !meant.empty())
            Complain("An asset has a mistake",
                     {{"address", path}, {"problem", "there is no kind of assets " + name + meant}});
    };
    if (kind == Kinds().end() && kinds != "assets")
    {
        // Some files belong to other programs, which know more kinds: only a name that looks misspelt is reported.
        if (std::ranges::find(Kinds(), kinds, &Kind::name) == Kinds().end()) complain(kinds, false);
        return;
    }
    try
    {
        const auto file = ReadFile(path);
        const auto add = [&](const Kind& ofKind, const json& many, const json::json_pointer& place) {
            for (const auto& [address, _] : many.items())
                AddPlace(address, ofKind, path, (place / address).to_string());
        };
        if (kind != Kinds().end()) return add(*kind, *file, json::json_pointer());
        for (const auto& [name, many] : file->items())
        {
            const auto part =
                std::ranges::find_if(Kinds(), [&](const Kind& one) { return IsPluralOf(one.name, name); });
            if (part != Kinds().end())
                add(*part, many, json::json_pointer() / name);
            else
                complain(name, true);
        }
    }
    catch (const std::exception&)
    {
        complaints++;
        _files.erase(path);
        Logger::Exception(std::current_exception(), "A file of assets can't be read", Owner::Tag10, {{"path", path}});
    }
}

std::shared_ptr<const json> Assets::ReadPlace(const std::string& address, const Place& place)
{
    const auto file = ReadFile(place.file);
    const std::shared_ptr<const json> own(file, &file->at(json::json_pointer(place.key)));
    const auto additions = _catalogue->additions.find(address);
    if (additions == _catalogue->additions.end()) return own;
    auto whole = std::make_shared<json>(*own);
    for (const Place& addition : additions->second)
    {
        const json& more = ReadFile(addition.file)->at(json::json_pointer(addition.key));
        if (whole->is_array())
            whole->insert(whole->end(), more.begin(), more.end());
        else
            whole->update(more);
    }
    return whole;
}

std::shared_ptr<const json> Assets::ReadFile(const std::string& path)
{
    static std::map<std::string, std::shared_ptr<json>> shared;
    auto& known = IsInSharedFolder(path) ? shared[path] : _files[path];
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
    const Places& places = _catalogue->places;
    return places.contains(address) ||
           std::any_of(places.begin(), places.end(), [&](const auto& place) { return Fits(place.first, address); });
}

// Finds the fallback for an address: the longest matching one with a star.
Assets::Places::const_iterator Assets::FindPattern(const ValueType& type, const std::string& address)
{
    const Places& places = _catalogue->places;
    auto found = places.end();
    for (auto place = places.begin(); place != places.end(); ++place)
        if (place->second.kind->type == &type && Fits(place->first, address) &&
            (found == places.end() || place->first.size() > found->first.size()))
            found = place;
    return found;
}

std::shared_ptr<Asset> Assets::LoadOfKind(const ValueType& type, const std::string& address, std::string& error)
{
    const auto catalogue = _catalogue;
    const Places& places = catalogue->places;
    auto found = places.find(address);
    const bool isAnyKind = &type == &TypeOf<Asset>();
    if (found == places.end() || (found->second.kind->type != &type && !isAnyKind))
    {
        if (auto part = LoadPart(type, address, error)) return part;
        found = FindPattern(type, address);
    }
    if (found == places.end())
    {
        error = "there is no " + std::string(type.name().brief) + " \"" + address + "\"" +
                DidYouMean(address, AddressesOfKind(type));
        return nullptr;
    }
    const Place& place = found->second;
    Made& made = _made[found->first];
    if (auto loaded = made.asset.lock()) return loaded;
    if (made.isBeingMade)
    {
        error = "\"" + address + "\" needs itself";
        return nullptr;
    }
    // Shared assets are never freed: some refer to objects that are destroyed before them.
    static auto& shared = *new std::map<std::string, std::shared_ptr<Asset>, std::less<>>;
    const auto additions = catalogue->additions.find(found->first);
    const bool isAsShared =
        IsInSharedFolder(place.file) && (additions == catalogue->additions.end() ||
                                         std::ranges::all_of(additions->second, IsInSharedFolder, &Place::file));
    // A template needs other assets, so it is only shared if the engine has no other folders that could replace these.
    const bool canBeShared =
        place.kind->name == "template" ? catalogue == sharedCatalogue : StandsAlone(place.kind->name) && isAsShared;
    if (const auto known = canBeShared ? shared.find(found->first) : shared.end(); known != shared.end())
    {
        made.asset = known->second;
        return known->second;
    }
    const int complaintsBefore = complaints;
    made.isBeingMade = true;
    try
    {
        const auto source = ReadPlace(found->first, place); // a share of it, since the file may be dropped meanwhile
        auto asset = place.kind->make({found->first, *source, *this});
        if (place.key.empty()) _files.erase(place.file);
        if (!asset) throw std::runtime_error("it can't be made");
        asset->_address = found->first;
        made = {asset, false};
        if (canBeShared && complaints == complaintsBefore) shared.emplace(found->first, asset);
        return asset;
    }
    catch (const std::exception& exception)
    {
        made.isBeingMade = false;
        _files.erase(place.file);
        error = "\"" + address + "\": " + exception.what();
        return nullptr;
    }
}

// Loads a part, such as "atlas[sprite]". The part's share keeps the whole asset alive.
std::shared_ptr<Asset> Assets::LoadPart(const ValueType& type, const std::string& address, std::string& error)
{
    const auto bracket = address.find('[');
    if (bracket == address.npos || !address.ends_with(']')) return nullptr;
    const auto catalogue = _catalogue;
    const auto place = catalogue->places.find(address.substr(0, bracket));
    if (place == catalogue->places.end()) return nullptr;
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
    if (!asset) Complain("An asset is missing", {{"error", error}});
    kind->put(member, asset);
    return true;
}

std::vector<std::string> Assets::AddressesOfKind(const ValueType& type) const
{
    std::vector<std::string> addresses;
    for (const auto& [address, place] : _catalogue->places)
        if (place.kind->type == &type) addresses.push_back(address);
    return addresses;
}
} // namespace engine
