// Generates plain records for the tables of battle frames, and the functions that read and write them.
//
//     framerecords OUT SCHEMA...        writes records_generated.h and wire_generated.h to the folder OUT
//
// The table `UnitStats` becomes the record `UnitStatsT`, whose numbers are initially 0. A nested record that isn't
// required is a std::optional. `(record: "Type")` on a field, enumeration or struct names the C++ type to use.
#include <flatbuffers/idl.h>
#include <flatbuffers/util.h>
#include <fstream>
#include <iostream>
#include <map>

using namespace flatbuffers;

static std::string OwnType(const Definition* definition)
{
    const Value* type = definition ? definition->attributes.Lookup("record") : nullptr;
    return type ? type->constant : "";
}

static std::string SingleType(const Type& type)
{
    static const std::map<BaseType, std::string> simple{
        {BASE_TYPE_BOOL, "bool"},          {BASE_TYPE_CHAR, "std::int8_t"},     {BASE_TYPE_UCHAR, "std::uint8_t"},
        {BASE_TYPE_SHORT, "std::int16_t"}, {BASE_TYPE_USHORT, "std::uint16_t"}, {BASE_TYPE_INT, "std::int32_t"},
        {BASE_TYPE_UINT, "std::uint32_t"}, {BASE_TYPE_FLOAT, "float"},          {BASE_TYPE_STRING, "std::string"}};
    if (const std::string own = OwnType(type.enum_def) + OwnType(type.struct_def); !own.empty()) return own;
    if (type.enum_def) return "frames::" + type.enum_def->name; // qualified: there may be a field of that name
    if (type.struct_def) return type.struct_def->name + "T";
    return simple.at(type.base_type);
}

static std::string FieldType(const FieldDef& field)
{
    const Type& type = field.value.type;
    if (const std::string own = OwnType(&field); !own.empty()) return own;
    if (IsVectorOfTable(type)) return "Items<" + SingleType(type.VectorType()) + ">";
    if (IsVector(type)) return "std::vector<" + SingleType(type.VectorType()) + ">";
    if (type.struct_def && !field.IsRequired()) return "std::optional<" + SingleType(type) + ">";
    return SingleType(type);
}

static std::string Comment(const Definition& definition, const std::string& before, const std::string& after)
{
    return definition.doc_comment.empty() ? "" : before + "//" + definition.doc_comment.front() + after;
}

static void WriteTable(const StructDef& table, std::ostream& records, std::ostream& wire)
{
    std::string fields, reads, writes;
    for (const FieldDef* field : table.fields.vec)
    {
        if (field->deprecated) continue;
        const std::string name = ConvertCase(field->name, flatbuffers::Case::kUpperCamel);
        fields += "    " + FieldType(*field) + " " + name + "{};" + Comment(*field, " ", "") + "\n";
        reads += "    Read(in, from." + name + "(), to." + name + ");\n";
        writes += ",\n        Write(to, from." + name + ")";
    }
    const std::string record = table.name + "T";
    records << "\n" << Comment(table, "", "\n") << "struct " << record << "\n{\n" << fields << "};\n";
    wire << "\ninline void Read(Input& in, const " << table.name << "& from, " << record << "& to)\n{\n"
         << reads << "}\n\ninline Offset<" << table.name << "> Write(Output& to, const " << record
         << "& from)\n{\n    return Create" << table.name << "(to.builder" << writes << ");\n}\n";
}

int main(int count, char** arguments)
{
    std::string text;
    for (int i = 2; i < count; i++) text += "include \"" + std::string(arguments[i]) + "\";\n";
    Parser parser;
    const char* includes[] = {".", nullptr};
    if (count < 3 || !parser.Parse(text.c_str(), includes))
    {
        std::cerr << (count < 3 ? "framerecords OUT SCHEMA..." : parser.error_) << "\n";
        return 1;
    }

    std::ofstream records(std::string(arguments[1]) + "/records_generated.h");
    records << R"(#pragma once
#include "KeltoGameDataTypes/runtime/HeroUniqueId.h"
#include "KeltoRules/Handles.h"
#include "SimUpdateDataTypes/Items.h"
#include "SimUpdateDataTypes/schema/enums_generated.h"
#include "ZorvikCore/Vectors.h"

namespace frames
{
)";
    std::ofstream wire(std::string(arguments[1]) + "/wire_generated.h");
    wire << R"(#pragma once
#include "SimUpdateDataTypes/Wire.h"
#pragma clang diagnostic ignored "-Wunused-parameter"

namespace frames
{
)";
    for (const StructDef* table : parser.structs_.vec)
        if (!table->fixed) WriteTable(*table, records, wire);
    records << "} // namespace frames\n";
    wire << "} // namespace frames\n";
    return records.flush() && wire.flush() ? 0 : 1;
}
