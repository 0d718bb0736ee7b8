#pragma once
// Turns the rows of a family into the bytes of its file, and checks them on the way.
#include "tools/gamedata/Rows.h"

class Writer
{
  public:
    Writer(Schema& schema, const std::vector<FamilyRows>& families, const Ids& assets, Mistakes& mistakes);

    std::string Write(const FamilyRows& family);

  private:
    using Type = flatbuffers::Type;
    using Json = nlohmann::json;

    using Offsets = std::vector<std::pair<const FieldDef*, flatbuffers::uoffset_t>>;
    using Values = std::vector<std::pair<const FieldDef*, std::vector<std::uint8_t>>>;

    // Tables, lists and texts are stored separately and referenced by their offset.
    flatbuffers::uoffset_t Apart(const Type& type, const Json& value, const std::string& place);
    flatbuffers::uoffset_t Table(const StructDef& table, const Json& value, const std::string& place);
    flatbuffers::uoffset_t List(const Type& element, const Json& value, const std::string& place);

    flatbuffers::uoffset_t TableOf(const Offsets& apart, const Values& inlined);

    // Numbers and structs are stored within the table or list that they belong to.
    void Inline(const Type& type, const Json& value, const std::string& place, std::uint8_t* to);
    std::int64_t Whole(const Type& type, const Json& value, const std::string& place);

    void AddTexts(const std::string& family, const Json& row);
    const Json& MembersOf(const Json& value, const std::string& place);
    void CheckNeeded(const StructDef& table, const Json& value, const std::string& place);
    void CheckIds(const flatbuffers::Definition& member, const Json& value, const std::string& place);
    void CheckCost(const std::string& cost, const std::string& place);
    void CheckPhrase(const std::string& phrase, const std::string& place);
    std::string LikeIt(const std::string& families, const std::string& id) const;
    void CheckId(const std::string& families, const std::string& id, const std::string& place);

    Schema& _schema;
    Mistakes& _mistakes;
    // The known ids, by where they come from: a family, one of its lists ("SkillScripts.ActionScripts"), a member of
    // its rows ("ColorSetData.ItemId"), or a kind of asset ("asset.sprite").
    Ids _keys;
    flatbuffers::FlatBufferBuilder _builder;
};
