#include "tools/gamedata/Writer.h"
#include "ZorvikCore/ClosestWord.h"
#include <charconv>
#include <sstream>

using namespace flatbuffers;

static bool LiesInline(const flatbuffers::Type& type)
{
    return IsScalar(type.base_type) || IsStruct(type);
}

Writer::Writer(Schema& schema, const std::vector<FamilyRows>& families, const Ids& assets, Mistakes& mistakes)
    : _schema(schema), _mistakes(mistakes), _keys(assets)
{
    for (const FamilyRows& family : families)
    {
        auto& all = _keys[family.name];
        for (const RowList& list : family.lists)
            for (const Row& row : list.rows)
            {
                all.insert(row.key);
                _keys[family.name + "." + CodeName(*list.values)].insert(row.key);
                AddTexts(family.name, row.value);
            }
    }
    const std::string mapData = "mapdata-"; // levels leave this out
    for (const std::string& map : _keys["Maps"])
        if (map.starts_with(mapData)) _keys["asset.map"].insert(map.substr(mapData.size()));
}

void Writer::AddTexts(const std::string& family, const Json& row)
{
    if (row.is_array())
        for (const Json& item : row) AddTexts(family, item);
    if (row.is_object())
        for (const auto& [name, member] : row.items())
            if (member.is_string() || member.is_number_integer())
            {
                // Several can be joined: "slow | chill".
                std::istringstream words(member.is_string() ? member.get<std::string>() : member.dump());
                for (std::string word; std::getline(words >> std::ws, word, '|');)
                    _keys[family + "." + name].insert(word.substr(0, word.find_last_not_of(' ') + 1));
            }
}

std::string Writer::Write(const FamilyRows& family)
{
    _builder.Clear();
    Offsets lists;
    for (const RowList& list : family.lists)
    {
        const flatbuffers::Type row = list.values->value.type.VectorType();
        const FieldDef* only = OnlyList(*row.struct_def);
        const std::string keyOf = Attribute(only ? *only->value.type.struct_def : *row.struct_def, "ref");
        std::vector<Offset<void>> keys, values;
        for (const Row& item : list.rows)
        {
            if (!keyOf.empty()) CheckId(keyOf, item.key, item.place);
            values.push_back(Apart(row, item.value, item.place));
            if (list.keys) keys.push_back(_builder.CreateSharedString(item.key).o);
        }
        if (list.keys) lists.emplace_back(list.keys, _builder.CreateVector(keys).o);
        lists.emplace_back(list.values, _builder.CreateVector(values).o);
    }

    _builder.Finish(Offset<void>(lists.empty() ? Table(*family.root, family.record.value, family.record.place)
                                               : TableOf(lists, {})));
    return {reinterpret_cast<const char*>(_builder.GetBufferPointer()), _builder.GetSize()};
}

uoffset_t Writer::Apart(const Type& type, const Json& value, const std::string& place)
{
    if (IsVector(type)) return List(type.VectorType(), value, place);
    if (type.base_type == BASE_TYPE_STRUCT) return Table(*type.struct_def, value, place);
    if (!value.is_string()) _mistakes.Add(place, "expected a text");
    return _builder.CreateSharedString(value.is_string() ? value.get<std::string>() : "").o;
}

const nlohmann::json& Writer::MembersOf(const Json& value, const std::string& place)
{
    static const Json none = Json::object();
    if (value.is_object()) return value;
    _mistakes.Add(place, "expected an object");
    return none;
}

static std::string NoMember(const StructDef& table, const std::string& name)
{
    std::vector<std::string> known;
    for (const FieldDef* field : table.fields.vec) known.push_back(CodeName(*field));
    return "there is no such member in " + table.name + DidYouMean(name, known);
}

// Whether the value refers to a hero's variable: which id that holds is only known in a battle.
static bool IsOfHero(const nlohmann::json& value)
{
    const auto source = value.find(value.contains("Source") ? "Source" : "SourceType");
    return source != value.end() && *source == "HeroProgressionVariable";
}

// Finds members that are missing though the game can't do without them.
void Writer::CheckNeeded(const StructDef& table, const Json& value, const std::string& place)
{
    for (const FieldDef* field : table.fields.vec)
    {
        if (!field->attributes.Lookup("needed")) continue;
        const auto member = value.find(CodeName(*field));
        if (member == value.end() || *member == "" || *member == 0 || member->empty())
            _mistakes.Add(place + "." + CodeName(*field), "is needed");
    }
}

uoffset_t Writer::Table(const StructDef& table, const Json& value, const std::string& place)
{
    if (const FieldDef* list = OnlyList(table); list && value.is_array())
        return TableOf({{list, List(list->value.type.VectorType(), value, place)}}, {});

    CheckNeeded(table, value, place);
    Offsets apart;
    Values inlined;
    for (const auto& [name, member] : MembersOf(value, place).items())
    {
        const std::string memberPlace = place + "." + name;
        const FieldDef* field = _schema.Member(table, name);
        if (!field)
        {
            _mistakes.Add(memberPlace, NoMember(table, name));
            continue;
        }
        if (!IsOfHero(value)) CheckIds(*field, member, memberPlace);
        const Type& type = field->value.type;
        if (!LiesInline(type))
            apart.emplace_back(field, Apart(type, member, memberPlace));
        else
        {
            std::vector<std::uint8_t> bytes(InlineSize(type));
            Inline(type, member, memberPlace, bytes.data());
            inlined.emplace_back(field, std::move(bytes));
        }
    }
    return TableOf(apart, inlined);
}

uoffset_t Writer::TableOf(const Offsets& apart, const Values& inlined)
{
    const uoffset_t start = _builder.StartTable();
    for (const auto& [field, offset] : apart) _builder.AddOffset(field->value.offset, Offset<void>(offset));
    for (const auto& [field, bytes] : inlined)
    {
        _builder.Align(InlineAlignment(field->value.type));
        _builder.PushBytes(bytes.data(), bytes.size());
        _builder.AddStructOffset(field->value.offset, _builder.GetSize());
    }
    return _builder.EndTable(start);
}

uoffset_t Writer::List(const Type& element, const Json& value, const std::string& place)
{
    if (!value.is_array()) _mistakes.Add(place, "expected a list");
    const std::size_t count = value.is_array() ? value.size() : 0;
    const auto itemPlace = [&](std::size_t i) { return place + "[" + std::to_string(i) + "]"; };
    if (!LiesInline(element))
    {
        std::vector<Offset<void>> items;
        for (std::size_t i = 0; i < count; i++) items.push_back(Apart(element, value[i], itemPlace(i)));
        return _builder.CreateVector(items).o;
    }
    const std::size_t size = InlineSize(element);
    std::vector<std::uint8_t> bytes(count * size);
    for (std::size_t i = 0; i < count; i++) Inline(element, value[i], itemPlace(i), bytes.data() + i * size);
    _builder.ForceVectorAlignment(bytes.size(), 1, std::max(InlineAlignment(element), sizeof(uoffset_t)));
    _builder.PushBytes(bytes.data(), bytes.size());
    return _builder.PushElement(static_cast<uoffset_t>(count));
}

void Writer::Inline(const Type& type, const Json& value, const std::string& place, std::uint8_t* to)
{
    if (IsStruct(type) && value.is_array()) // written as a list of its members
    {
        const auto& members = type.struct_def->fields.vec;
        if (value.size() != members.size())
            _mistakes.Add(place, "expected " + std::to_string(members.size()) + " values");
        for (std::size_t i = 0; i < std::min(value.size(), members.size()); i++)
            Inline(members[i]->value.type, value[i], place, to + members[i]->value.offset);
    }
    else if (IsStruct(type))
    {
        for (const auto& [name, member] : MembersOf(value, place).items())
        {
            const FieldDef* field = _schema.Member(*type.struct_def, name);
            if (field)
                Inline(field->value.type, member, place + "." + name, to + field->value.offset);
            else
                _mistakes.Add(place + "." + name, NoMember(*type.struct_def, name));
        }
    }
    else if (IsFloat(type.base_type))
    {
        if (!value.is_number()) _mistakes.Add(place, "expected a number");
        const double number = value.is_number() ? value.get<double>() : 0;
        if (type.base_type == BASE_TYPE_DOUBLE)
            WriteScalar(to, number);
        else if (std::isinf(static_cast<float>(number)))
            _mistakes.Add(place, "the number is too large");
        else
            WriteScalar(to, static_cast<float>(number));
    }
    else
    {
        const std::int64_t number = Whole(type, value, place);
        std::memcpy(to, &number, InlineSize(type));
    }
}

// Whether a whole number fits into this many bytes.
static bool Fits(std::int64_t number, std::size_t size, bool isUnsigned)
{
    if (size == 8) return true;
    const std::int64_t values = std::int64_t{1} << (8 * size);
    return isUnsigned ? number >= 0 && number < values : number >= -values / 2 && number < values / 2;
}

std::int64_t Writer::Whole(const Type& type, const Json& value, const std::string& place)
{
    if (type.base_type == BASE_TYPE_BOOL && value.is_boolean()) return value.get<bool>();
    if (type.base_type != BASE_TYPE_BOOL && value.is_number_integer())
    {
        const auto number = value.get<std::int64_t>();
        if (!Fits(number, InlineSize(type), IsUnsigned(type.base_type)))
            _mistakes.Add(place, "the number is too large");
        return number;
    }
    if (type.enum_def && value.is_string()) // several names are joined by commas
    {
        std::int64_t number = 0;
        std::istringstream names(value.get<std::string>());
        for (std::string name; std::getline(names >> std::ws, name, ',');)
        {
            const EnumVal* named = type.enum_def->Lookup(name);
            if (!named)
            {
                std::vector<std::string> known;
                for (const EnumVal* other : type.enum_def->Vals()) known.push_back(other->name);
                _mistakes.AddMissing(place,
                                     "there is no " + name + " in " + type.enum_def->name + DidYouMean(name, known));
            }
            if (named) number |= named->GetAsInt64();
        }
        return number;
    }
    _mistakes.Add(place, type.base_type == BASE_TYPE_BOOL ? "expected true or false"
                         : type.enum_def                  ? "expected a name of " + type.enum_def->name
                                                          : "expected a whole number");
    return 0;
}

static bool IsAmount(const std::string& word)
{
    int amount = 0;
    const auto [end, error] = std::from_chars(word.data(), word.data() + word.size(), amount);
    return error == std::errc() && end == word.data() + word.size() && amount >= 0;
}

void Writer::CheckIds(const Definition& member, const Json& value, const std::string& place)
{
    if (value.is_array())
        for (const Json& item : value) CheckIds(member, item, place);
    const bool isNumber = value.is_number() && value != 0; // 0 is no id, like an empty text
    const std::string text = value.is_string() ? value.get<std::string>() : isNumber ? value.dump() : "";
    const std::string families = Attribute(member, "ref");
    const bool isSplit = member.attributes.Lookup("cost") || member.attributes.Lookup("phrase"); // at its blanks
    if (!families.empty() && !isSplit && (text.starts_with(' ') || text.ends_with(' ')))
        _mistakes.Add(place, "\"" + text + "\" begins or ends with a blank: the game wouldn't find it");
    std::string entries = text;
    std::replace(entries.begin(), entries.end(), '|', ',');
    std::istringstream list(entries);
    for (std::string entry; std::getline(list, entry, ',');)
    {
        std::istringstream words(entry);
        std::string id, amount;
        if (!families.empty() && words >> id) CheckId(families, id, place);
        if (!id.empty() && words >> amount && !IsAmount(amount))
            _mistakes.Add(place, "expected an amount or a comma after " + id);
        if (member.attributes.Lookup("cost")) CheckCost(entry, place);
        if (member.attributes.Lookup("phrase")) CheckPhrase(entry, place);
    }
}

void Writer::CheckCost(const std::string& cost, const std::string& place)
{
    std::istringstream words(cost);
    for (std::string currency; words >> currency;)
    {
        CheckId("CurrencyData", currency, place);
        int amount = 0;
        if (!(words >> amount) || amount <= 0) _mistakes.Add(place, "expected an amount after " + currency);
    }
}

// Checks a reward or a condition: its first word says what it is, and to which family the ids after it belong.
void Writer::CheckPhrase(const std::string& phrase, const std::string& place)
{
    static const std::map<std::string, std::set<std::string>> firstWords{
        {"",
         {"has_accepted_notifications", "has_hero_count", "has_linked_account", "has_not_linked_account",
          "is_a_calendar_claimable", "is_a_quest_claimable", "is_feature_unlocked", "is_nft_marketplace_configured",
          "is_pvp_available", "is_weekday", "max_account_age", "min_account_age", "min_account_level",
          "tutorial_complete", "tutorial_not_complete", "tutorial_running"}},
        {"BountyBoardData", {"is_bounty_board_available"}},
        {"CalendarData",
         {"are_calendar_rewards_available", "are_no_calendar_rewards_available", "calendar_completed",
          "calendar_completed_before_today", "has_claimed_calendar_day"}},
        {"CampaignData", {"is_level_type_completed"}},
        {"CurrencyData", {"currency", "has_currency"}},
        {"Equipment", {"equipment"}},
        {"HeroData", {"hero", "has_hero", "hero_is_unowned", "requiredheroes", "allowedheroes"}},
        {"HeroFamilyData", {"requiredherofamilies", "herofamilyonly", "allbutherofamily"}},
        {"LevelData", {"is_level_completed", "is_level_uncompleted"}},
        {"LootTableData", {"loottable"}},
        {"QuestData",
         {"all_quests_collected", "quest_collected", "quest_complete", "quest_not_collected", "quest_not_complete"}},
        {"StoreOfferData", {"has_not_purchased", "has_purchased"}},
        {"TimespanData|DynamicTimespanData", {"is_any_timespan_active", "is_timespan_active"}},
        {"TomeData", {"tome", "has_tome"}},
    };
    std::istringstream words(phrase);
    const std::string* families = nullptr;
    for (std::string word; words >> word;)
    {
        const auto isOfId = [](unsigned char c) { return std::isalpha(c) || c == '_'; };
        if (std::isdigit(static_cast<unsigned char>(word[0])) && std::ranges::none_of(word, isOfId))
        {
            if (!IsAmount(word)) _mistakes.Add(place, "the game can't read the amount " + word);
            continue;
        }
        if (families && !families->empty()) CheckId(*families, word, place);
        if (families) continue;
        std::vector<std::string> known;
        for (const auto& [family, first] : firstWords)
        {
            if (first.contains(word)) families = &family;
            known.insert(known.end(), first.begin(), first.end());
        }
        if (!families) return _mistakes.Add(place, "there is no reward or condition " + word + DidYouMean(word, known));
    }
    if (!families && phrase.find_first_not_of(' ') != phrase.npos) // the rest of "1,000"
        _mistakes.Add(place, "there is no reward or condition " + phrase + " (write 1000, not 1,000)");
}

std::string Writer::LikeIt(const std::string& families, const std::string& id) const
{
    std::vector<std::string> known;
    std::istringstream names(families);
    for (std::string name; std::getline(names, name, '|');)
        if (const auto ids = _keys.find(name); ids != _keys.end())
            known.insert(known.end(), ids->second.begin(), ids->second.end());
    return DidYouMean(id, known);
}

void Writer::CheckId(const std::string& families, const std::string& id, const std::string& place)
{
    std::istringstream all(families);
    for (std::string any; std::getline(all, any, ',');)
    {
        std::istringstream names(any);
        bool isKnown = false;
        for (std::string name; std::getline(names, name, '|');) isKnown = isKnown || _keys[name].contains(id);
        if (!isKnown) _mistakes.AddMissing(place, "there is no " + id + " in " + any + LikeIt(any, id));
    }
}
