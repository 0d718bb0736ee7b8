#include "ZorvikCore/TypeName.h"
#include <cstdlib>
#include <cxxabi.h>
#include <typeinfo>

TypeName::TypeName(std::string_view written)
{
    std::size_t briefStart = 0;
    int depth = 0; // a "::" inside template arguments doesn't start the brief name
    for (std::size_t i = 0; i < written.size(); i++)
    {
        if (written[i] == '<') depth++;
        if (written[i] == '>') depth--;
        if (written.substr(i, 2) == "::")
        {
            full += '.';
            i++;
            if (depth == 0) briefStart = full.size();
        }
        else
            full += written[i];
    }
    brief = std::string_view(full).substr(briefStart);
}

TypeName TypeNameOf(const std::type_info& type)
{
    int status = 0;
    char* written = abi::__cxa_demangle(type.name(), nullptr, nullptr, &status);
    std::string text = written ? written : type.name();
    std::free(written);
    return TypeName(text);
}
