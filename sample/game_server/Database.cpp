#include "sample/game_server/Database.h"
#include "ZorvikCore/Logger.h"
#include <set>
#include <sqlite3.h>
#include <zlib.h>

static constexpr const char* tables = R"(
    pragma journal_mode = wal;
    pragma synchronous = normal; -- a kill loses nothing, a power cut at most the last moments
    create table if not exists kept(owner integer, record text, field text, key text, value text, sum integer,
                                    primary key(owner, record, field, key)) without rowid;
    create table if not exists answers(owner integer, request text, reply text, primary key(owner, request));)";

// sum_of(...), a function of SQL: by it a damaged row is known.
static void Sum(sqlite3_context* context, int count, sqlite3_value** values)
{
    uLong sum = 0;
    for (int i = 0; i < count; i++)
    {
        const auto* bytes = sqlite3_value_text(values[i]);
        sum = crc32(sum, bytes, static_cast<uInt>(sqlite3_value_bytes(values[i])));
    }
    sqlite3_result_int64(context, static_cast<std::int64_t>(sum));
}

static std::filesystem::path Beside(const std::filesystem::path& file, const char* ending)
{
    return file.string() + ending;
}

Database::Database(std::filesystem::path file) : _file(std::move(file))
{
    std::error_code error;
    if (!_file.empty()) std::filesystem::create_directories(_file.parent_path(), error);
    if (Open())
    {
        CopyDaily();
        return;
    }
    Close();
    const auto aside = Beside(_file, ".damaged");
    for (const char* part : {"-wal", "-shm", ""})
        std::filesystem::rename(Beside(_file, part), Beside(aside, part), error);
    Logger::Error("What is known of the players is damaged. It was put aside; they go on with what can be read of it",
                  Owner::Default, {{"file", aside}});
    Open();
    Rescue(aside);
}

Database::~Database()
{
    Close();
}

// False only where it is damaged.
bool Database::Open()
{
    Note(sqlite3_open(_file.empty() ? ":memory:" : _file.c_str(), &_connection));
    sqlite3_busy_timeout(_connection, 5000);
    sqlite3_create_function(_connection, "sum_of", -1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, &Sum, nullptr,
                            nullptr);
    const int result = sqlite3_exec(_connection, tables, nullptr, nullptr, nullptr);
    bool isSound = result != SQLITE_CORRUPT && result != SQLITE_NOTADB;
    if (isSound) Run("pragma quick_check(1)", {}, [&](const Row& row) { isSound = row[0] == "ok"; });
    if (isSound)
        Run("select 1 from kept where sum <> sum_of(owner, record, field, key, value) limit 1", {},
            [&](const Row&) { isSound = false; });
    return isSound;
}

void Database::Close()
{
    for (const auto& [text, statement] : _statements) sqlite3_finalize(statement);
    _statements.clear();
    sqlite3_close(_connection);
}

void Database::CopyDaily()
{
    std::error_code error;
    const auto copy = Beside(_file, ".yesterday"), fresh = Beside(_file, ".new");
    const auto written = std::filesystem::last_write_time(copy, error);
    if (_file.empty() || (!error && std::filesystem::file_time_type::clock::now() - written < std::chrono::hours(24)))
        return;
    std::filesystem::remove(fresh, error);
    _problem.clear();
    Run("vacuum into ?", {fresh.native()});
    if (_problem.empty()) std::filesystem::rename(fresh, copy, error);
}

// Reading stops at a damaged page, so it begins at both ends. What lies between is taken from the day before.
void Database::Rescue(const std::filesystem::path& damaged)
{
    using Place = std::vector<std::string>; // in the order of the table
    Place first, last;                      // between them nothing could be read
    std::set<Place> lost;                   // single ones, by place and by sum: either may be what is damaged
    const auto placeOf = [](const Row& row) {
        Place place(row.begin(), row.begin() + 4);
        place[0].insert(0, 20 - place[0].size(), ' '); // a number
        return place;
    };
    const auto keep = [this](const Row& row) {
        Run("insert or ignore into main.kept values(?, ?, ?, ?, ?, ?)", {row.begin(), row.begin() + 6});
    };
    const auto read = [&](Place& end) {
        return [&](const Row& row) {
            end = placeOf(row);
            if (!row[5].data() || row[5] == row[6]) return keep(row);
            lost.insert({end, {std::string(row[5])}});
        };
    };
    Run("attach ? as old", {damaged.native()});
    Run("select *, sum_of(owner, record, field, key, value) from old.kept order by owner, record, field, key", {},
        read(first));
    Run("select *, sum_of(owner, record, field, key, value) from old.kept "
        "order by owner desc, record desc, field desc, key desc",
        {}, read(last));
    Run("detach old");

    const auto yesterday = Beside(_file, ".yesterday");
    if (!std::filesystem::exists(yesterday)) return;
    Run("attach ? as old", {yesterday.native()});
    Run("select * from old.kept", {}, [&](const Row& row) {
        const Place place = placeOf(row);
        if (lost.contains(place) || lost.contains({std::string(row[5])}) ||
            (place > first && (last.empty() || place < last)))
            keep(row);
    });
    Run("detach old");
}

void Database::Note(int result)
{
    if (result != SQLITE_OK && result != SQLITE_DONE && _problem.empty()) _problem = sqlite3_errmsg(_connection);
}

bool Database::Begin()
{
    Rollback(); // what somebody has begun and not ended
    _problem.clear();
    Run("begin immediate");
    if (!_problem.empty())
        Logger::Error("The players' file can't be used", Owner::Default, {{"file", _file}, {"reason", _problem}});
    return _problem.empty();
}

bool Database::OthersHaveWritten()
{
    const std::string before = _version;
    Run("pragma data_version", {}, [this](const Row& row) { _version = row[0]; });
    return before != _version;
}

bool Database::Commit()
{
    if (_problem.empty()) Run("commit");
    if (_problem.empty()) return true;
    Logger::Error("What the player does can't be kept", Owner::Default, {{"file", _file}, {"reason", _problem}});
    Rollback();
    return false;
}

void Database::Rollback()
{
    if (!sqlite3_get_autocommit(_connection)) Run("rollback"); // a full disk may have done it already
}

void Database::Run(const char* text, const std::vector<Value>& values, const std::function<void(const Row&)>& visit)
{
    sqlite3_stmt*& statement = _statements[text];
    if (!statement) Note(sqlite3_prepare_v3(_connection, text, -1, SQLITE_PREPARE_PERSISTENT, &statement, nullptr));
    if (!statement) return;
    for (int place = 1; const Value& value : values)
    {
        if (const auto* number = std::get_if<std::int64_t>(&value))
            sqlite3_bind_int64(statement, place++, *number);
        else if (const auto& bytes = std::get<std::string_view>(value); true)
            sqlite3_bind_text(statement, place++, bytes.data(), static_cast<int>(bytes.size()), SQLITE_STATIC);
    }
    int result = SQLITE_OK;
    while ((result = sqlite3_step(statement)) == SQLITE_ROW)
    {
        Row row;
        for (int i = 0; i < sqlite3_column_count(statement); i++)
        {
            const auto* bytes = reinterpret_cast<const char*>(sqlite3_column_text(statement, i));
            row.emplace_back(bytes, static_cast<std::size_t>(sqlite3_column_bytes(statement, i)));
        }
        if (visit) visit(row);
    }
    Note(result);
    sqlite3_reset(statement);
}
