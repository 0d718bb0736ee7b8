#include "ZorvikCore/Exceptions.h"
#include "ZorvikCore/Flow.h"
#include "ZorvikCore/TypeName.h"
#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <cxxabi.h>
#include <dlfcn.h>
#include <elf.h>
#include <execinfo.h>
#include <fstream>
#include <map>
#include <mutex>
#include <typeinfo>

namespace
{
struct Thrown
{
    const void* exception = nullptr;
    std::array<void*, 40> functions{};
    int depth = 0;
};

// The latest ones, of all threads. An exception is described soon after it was thrown, or not at all.
std::mutex thrownLock;
std::array<Thrown, 64> thrown;
std::size_t nextThrown = 0;

// The functions of the program or a library by address, static ones included, which dladdr doesn't know.
class OwnFunctions
{
  public:
    explicit OwnFunctions(const char* path)
    {
        std::ifstream file(path, std::ios::binary | std::ios::ate);
        _bytes.resize(static_cast<std::size_t>(std::max<std::streamoff>(file.tellg(), 0)));
        file.seekg(0).read(_bytes.data(), static_cast<std::streamsize>(_bytes.size()));
        if (_bytes.size() < sizeof(Elf64_Ehdr)) return;
        const auto* header = At<Elf64_Ehdr>(0);
        const auto* sections = At<Elf64_Shdr>(header->e_shoff);
        for (int i = 0; i < header->e_shnum; i++)
        {
            if (sections[i].sh_type != SHT_SYMTAB) continue;
            const auto* symbols = At<Elf64_Sym>(sections[i].sh_offset);
            const auto names = sections[sections[i].sh_link].sh_offset;
            for (std::size_t s = 0; s < sections[i].sh_size / sizeof(Elf64_Sym); s++)
                if (ELF64_ST_TYPE(symbols[s].st_info) == STT_FUNC && symbols[s].st_value)
                    _functions.emplace(symbols[s].st_value, At<char>(names + symbols[s].st_name));
        }
    }

    const char* Find(std::uintptr_t offset) const
    {
        const auto next = _functions.upper_bound(offset);
        return next == _functions.begin() ? nullptr : std::prev(next)->second;
    }

  private:
    template <class T>
    const T* At(std::size_t offset) const
    {
        return reinterpret_cast<const T*>(_bytes.data() + offset);
    }

    std::vector<char> _bytes;
    std::map<std::uintptr_t, const char*> _functions;
};

std::string FunctionAt(void* address)
{
    static std::mutex lock;
    static std::map<const void*, OwnFunctions> files;

    Dl_info where{};
    if (!dladdr(address, &where)) return {};
    std::lock_guard guard(lock);
    const OwnFunctions& own = files.try_emplace(where.dli_fbase, where.dli_fname).first->second;
    const char* written =
        own.Find(reinterpret_cast<std::uintptr_t>(address) - reinterpret_cast<std::uintptr_t>(where.dli_fbase));
    if (!written) written = where.dli_sname;
    if (!written) return {};
    int status = 0;
    char* name = abi::__cxa_demangle(written, nullptr, nullptr, &status);
    // What stays unreadable is the way to a listener or delegate, never the function that somebody wrote.
    std::string text = name ? name : std::string_view(written).starts_with("_Z") ? "" : written;
    std::free(name);
    return text;
}

std::string TextOf(const Thrown& place)
{
    std::string text;
    for (int i = 0; i < place.depth; i++)
    {
        // A return address may lie behind the last instruction of its function.
        const std::string name = FunctionAt(static_cast<char*>(place.functions[i]) - 1);
        if (name.ends_with("__cxa_throw") || name == "__cxa_init_primary_exception" || name == "CallStack()")
            text.clear(); // what lies inside it isn't of interest
        else if (!name.empty())
            text += "at " + name + '\n';
    }
    return text;
}

std::string StackOf(const void* exception)
{
    Thrown found;
    {
        std::lock_guard lock(thrownLock);
        for (std::size_t back = 1; back <= thrown.size() && !found.exception; back++)
        {
            const Thrown& candidate = thrown[(nextThrown + thrown.size() - back) % thrown.size()];
            if (candidate.exception == exception) found = candidate;
        }
    }
    return TextOf(found);
}
} // namespace

// Every exception passes here before it is thrown, also those that the standard library throws and those that
// std::make_exception_ptr makes; the real function comes next.
abi::__cxa_refcounted_exception* abi::__cxa_init_primary_exception(void* exception, std::type_info* type,
                                                                   void (*destroy)(void*)) noexcept
{
    static const auto next =
        reinterpret_cast<decltype(&__cxa_init_primary_exception)>(dlsym(RTLD_NEXT, "__cxa_init_primary_exception"));
    if (*type != typeid(FlowCancelled))
    {
        Thrown now;
        now.exception = exception;
        now.depth = backtrace(now.functions.data(), static_cast<int>(now.functions.size()));
        std::lock_guard lock(thrownLock);
        thrown[nextThrown] = now;
        nextThrown = (nextThrown + 1) % thrown.size();
    }
    return next(exception, type, destroy);
}

std::string CallStack()
{
    Thrown here;
    here.depth = backtrace(here.functions.data(), static_cast<int>(here.functions.size()));
    return TextOf(here);
}

std::string ExceptionText::Whole() const
{
    return type + ": " + message + "\n" + stack;
}

ExceptionText Describe(const std::exception_ptr& error)
{
    if (!error) return {};
    ExceptionText text;
    try
    {
        std::rethrow_exception(error);
    }
    catch (const std::exception& exception)
    {
        text.type = TypeNameOf(typeid(exception)).full;
        text.message = exception.what();
    }
    catch (...)
    {
        if (const auto* type = abi::__cxa_current_exception_type()) text.type = TypeNameOf(*type).full;
    }
    static_assert(sizeof(error) == sizeof(void*)); // it holds the address of the exception
    const void* exception = nullptr;
    std::memcpy(&exception, &error, sizeof exception);
    text.stack = StackOf(exception);
    return text;
}
