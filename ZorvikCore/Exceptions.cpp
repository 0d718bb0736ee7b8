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
#include <fcntl.h>
#include <map>
#include <mutex>
#include <span>
#include <sys/mman.h>
#include <sys/stat.h>
#include <typeinfo>
#include <unistd.h>

namespace
{
struct Thrown
{
    const void* exception = nullptr;
    std::array<void*, 40> functions{};
    int depth = 0;
};

// The latest exceptions of all threads. A few are enough, since exceptions are described soon after they were thrown.
std::mutex thrownLock;
std::array<Thrown, 64> thrown;
std::size_t nextThrown = 0;

// Finds functions of the program or a library by address, also static ones, which dladdr doesn't know.
class OwnFunctions
{
  public:
    // Maps the file instead of reading it: with debug information it has a hundred megabytes.
    explicit OwnFunctions(const char* path)
    {
        const int file = open(path, O_RDONLY | O_CLOEXEC);
        struct stat about{};
        if (file >= 0 && fstat(file, &about) == 0 && about.st_size >= static_cast<off_t>(sizeof(Elf64_Ehdr)))
            if (void* bytes = mmap(nullptr, about.st_size, PROT_READ, MAP_PRIVATE, file, 0); bytes != MAP_FAILED)
                _bytes = static_cast<const char*>(bytes); // never unmapped, since the names lie in it
        if (file >= 0) close(file);
        if (!_bytes) return;
        const auto* header = At<Elf64_Ehdr>(0);
        const auto* sections = At<Elf64_Shdr>(header->e_shoff);
        for (int i = 0; i < header->e_shnum; i++)
        {
            if (sections[i].sh_type != SHT_SYMTAB) continue;
            _symbols = {At<Elf64_Sym>(sections[i].sh_offset), sections[i].sh_size / sizeof(Elf64_Sym)};
            _names = At<char>(sections[sections[i].sh_link].sh_offset);
        }
    }

    const char* Find(std::uintptr_t offset) const
    {
        const Elf64_Sym* found = nullptr;
        for (const Elf64_Sym& symbol : _symbols)
            if (ELF64_ST_TYPE(symbol.st_info) == STT_FUNC && symbol.st_value && symbol.st_value <= offset &&
                (!found || symbol.st_value > found->st_value))
                found = &symbol;
        return found ? _names + found->st_name : nullptr;
    }

  private:
    template <class T>
    const T* At(std::size_t offset) const
    {
        return reinterpret_cast<const T*>(_bytes + offset);
    }

    const char* _bytes = nullptr;
    std::span<const Elf64_Sym> _symbols;
    const char* _names = nullptr;
};

std::string ReadFunctionAt(void* address)
{
    static std::map<const void*, OwnFunctions> files;

    Dl_info where{};
    if (!dladdr(address, &where)) return {};
    const OwnFunctions& own = files.try_emplace(where.dli_fbase, where.dli_fname).first->second;
    const char* written =
        own.Find(reinterpret_cast<std::uintptr_t>(address) - reinterpret_cast<std::uintptr_t>(where.dli_fbase));
    if (!written) written = where.dli_sname;
    if (!written) return {};
    int status = 0;
    char* name = abi::__cxa_demangle(written, nullptr, nullptr, &status);
    // Names that stay mangled belong to the glue around listeners and delegates, never to hand-written functions.
    std::string text = name ? name : std::string_view(written).starts_with("_Z") ? "" : written;
    std::free(name);
    return text;
}

const std::string& FunctionAt(void* address)
{
    static std::mutex lock;
    static std::map<void*, std::string> known;

    std::lock_guard guard(lock);
    const auto [function, isNew] = known.try_emplace(address);
    if (isNew) function->second = ReadFunctionAt(address);
    return function->second;
}

std::string TextOf(const Thrown& place)
{
    std::string text;
    for (int i = 0; i < place.depth; i++)
    {
        // Minus 1, since a return address may lie behind the last instruction of its function.
        const std::string& name = FunctionAt(static_cast<char*>(place.functions[i]) - 1);
        if (name.ends_with("__cxa_throw") || name == "__cxa_init_primary_exception" || name == "CallStack()")
            text.clear(); // drops the functions inside it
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

// Replaces a function of the C++ runtime through which every exception passes before it is thrown, also those of the
// standard library and of std::make_exception_ptr. Records the call stack, then calls the original.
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
