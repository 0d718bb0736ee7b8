#include "sample/game_server/Journal.h"
#include "ZorvikCore/Logger.h"

namespace
{
constexpr std::int64_t mark = 0x31'6c'61'6e'72'75'6f'6a; // "journal1"
constexpr std::uint32_t longest = 32 << 20;

template <class T>
bool ReadNumber(std::istream& file, T& number)
{
    return static_cast<bool>(file.read(reinterpret_cast<char*>(&number), sizeof number));
}

template <class T>
void WriteNumber(std::ostream& file, T number)
{
    file.write(reinterpret_cast<const char*>(&number), sizeof number);
}
} // namespace

Journal::Journal(std::filesystem::path path) : _path(std::move(path))
{
    std::error_code error;
    if (_path.empty() || !std::filesystem::exists(_path, error)) return;
    std::ifstream file(_path, std::ios::binary);
    std::int64_t found = 0, born = 0;
    if (ReadNumber(file, found) && ReadNumber(file, born) && found == mark && born > 0 &&
        born < DateTime::Max().Ticks())
    {
        _born = DateTime(born, TimeKind::Utc);
        return;
    }
    const std::string aside = _path.string() + ".damaged";
    std::filesystem::rename(_path, aside, error);
    Logger::Error("What was known of the player can't be read; he begins anew", Owner::Default, {{"file", aside}});
}

void Journal::Read(const std::function<void(DateTime, std::span<const std::uint8_t>)>& visit)
{
    if (_path.empty()) return;
    std::uintmax_t good = 0;
    std::error_code error;
    if (std::filesystem::exists(_path, error))
    {
        std::ifstream file(_path, std::ios::binary);
        file.seekg(2 * sizeof mark);
        good = 2 * sizeof mark;
        std::int64_t ticks = 0;
        std::uint32_t size = 0;
        for (std::vector<std::uint8_t> request; ReadNumber(file, ticks) && ReadNumber(file, size) && size <= longest;)
        {
            request.resize(size);
            if (!file.read(reinterpret_cast<char*>(request.data()), size)) break;
            visit(DateTime(ticks, TimeKind::Utc), request);
            good += sizeof ticks + sizeof size + size;
        }
        std::filesystem::resize_file(_path, good, error); // the last may have been written in half
    }
    std::filesystem::create_directories(_path.parent_path(), error);
    _file.open(_path, std::ios::binary | std::ios::app);
    if (good == 0) Begin();
}

void Journal::Begin()
{
    WriteNumber(_file, mark);
    WriteNumber(_file, _born.Ticks());
    _file.flush();
}

void Journal::Write(DateTime time, std::span<const std::uint8_t> request)
{
    if (!_file.is_open()) return;
    WriteNumber(_file, time.Ticks());
    WriteNumber(_file, static_cast<std::uint32_t>(request.size()));
    _file.write(reinterpret_cast<const char*>(request.data()), static_cast<std::streamsize>(request.size()));
    if (_file.flush()) return;
    Logger::Error("What the player does can't be kept", Owner::Default, {{"file", _path.string()}});
    _file.close();
}
