#pragma once
// The schemas of all families, read at run time. Every family has a root table, even if its schema only has the row.
#include <flatbuffers/idl.h>
#include <map>
#include <string>
#include <vector>

using flatbuffers::FieldDef;
using flatbuffers::StructDef;

struct FamilySchema
{
    std::string name;
    const StructDef* root;
};

class Schema
{
  public:
    explicit Schema(const std::string& folder); // relative to the current folder

    std::vector<FamilySchema> families;

    // Finds a member by its name in the code: "HeroScalingIDs" is hero_scaling_i_ds. Null if there is none.
    const FieldDef* Member(const StructDef& table, const std::string& name);

  private:
    flatbuffers::Parser _parser;
    std::map<const StructDef*, std::map<std::string, const FieldDef*>> _members;
};

std::string CodeName(const FieldDef& field);

// Returns the value of a schema attribute; empty without it.
std::string Attribute(const flatbuffers::Definition& definition, const char* name);

// Returns the member of a table that has only a list, and is written as that list in JSON. Null for other tables.
const FieldDef* OnlyList(const StructDef& table);
