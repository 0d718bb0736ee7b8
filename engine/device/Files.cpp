#include "engine/device/Files.h"
#include "ZorvikCore/Logger.h"
#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <fnmatch.h>
#include <fstream>
#include <unistd.h>

namespace engine
{
std::optional<std::string> ReadFile(const std::filesystem::path& file)
{
    std::ifstream stream(file, std::ios::binary);
    std::string content;
    for (char part[4096]; stream.read(part, sizeof part), stream.gcount() > 0;)
        content.append(part, static_cast<std::size_t>(stream.gcount()));
    return stream.eof() ? std::optional(std::move(content)) : std::nullopt;
}

bool WriteFile(const std::filesystem::path& file, std::string_view content, Access access)
{
    std::error_code error;
    std::filesystem::create_directories(file.parent_path(), error);
    const auto aside = file.string() + ".new";
    const int descriptor = open(aside.c_str(), O_WRONLY | O_CREAT | O_TRUNC, access == Access::Private ? 0600 : 0644);
    bool isWritten = descriptor >= 0;
    while (isWritten && !content.empty())
    {
        const auto written = write(descriptor, content.data(), content.size());
        if (written > 0)
            content.remove_prefix(static_cast<std::size_t>(written));
        else
            isWritten = written < 0 && errno == EINTR;
    }
    isWritten = isWritten && fsync(descriptor) == 0;
    const int reason = errno;
    if (descriptor >= 0) close(descriptor);
    if (isWritten)
        std::filesystem::rename(aside, file, error);
    else
        error = {reason, std::generic_category()};
    if (error) unlink(aside.c_str()); // a half-written file would keep a full disk full
    if (error) Logger::Error("A file can't be written", Owner::Tag10, {{"path", file}, {"error", error.message()}});
    return !error;
}

std::vector<std::filesystem::path> ListFiles(const std::filesystem::path& folder, const std::string& pattern)
{
    std::vector<std::filesystem::path> files;
    std::error_code error;
    for (const auto& entry : std::filesystem::directory_iterator(folder, error))
        if (entry.is_regular_file(error) && fnmatch(pattern.c_str(), entry.path().filename().c_str(), 0) == 0)
            files.push_back(entry.path());
    std::sort(files.begin(), files.end());
    return files;
}

void DeleteTree(const std::filesystem::path& folder)
{
    std::error_code error;
    std::filesystem::remove_all(folder, error);
    if (error) Logger::Error("A folder can't be deleted", Owner::Tag10, {{"path", folder}, {"error", error.message()}});
}
} // namespace engine
