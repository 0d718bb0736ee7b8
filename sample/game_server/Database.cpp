#include "sample/game_server/Database.h"
#include "ZorvikCore/Clock.h"
#include "ZorvikCore/Logger.h"
#include <fcntl.h>
#include <set>
#include <sqlite3.h>
#include <sys/file.h>
#include <unistd.h>
#include <zlib.h>

static constexpr const char* tables = R"(
    pragma journal_mode = wal;
    pragma journal_size_limit = 0;
    pragma synchronous = normal; -- see Sync
    create table if not exists kept(owner integer, record text, field text, key text, value text, sum integer,
                                    primary key(owner, record, field, key)) without rowid;
    create table if not exists answers(owner integer, request text, reply text, primary key(owner, request));
    )";

// Migrations of the layout, and of the names in it. Each file gets them once, in this order, and again after it was
// damaged: they have to be idempotent. To rename a field, add
//     "update or replace kept set field = 'new' where record = 'Letters' and field = 'old'"
static constexpr const char* changes[] = {
    "delete from kept where record = 'Conflict'", // a conflict doesn't outlive the server
    // Experience now counts from the last level-up, no longer from the first level. Level 2 is left out: there, nothing
    // shows whether that has been done.
    R"(with levels(level, total) as (values (3, 80), (4, 150), (5, 250), (6, 400), (7, 600), (8, 850),
                                            (9, 1150), (10, 1500))
       update kept set value = json_set(kept.value, '$.Quantity', json_extract(kept.value, '$.Quantity') - total)
       from levels, kept as account
       where kept.field = 'wallet' and kept.key = 'account_xp_currency' and account.field = 'account'
             and account.owner = kept.owner and level = json_extract(account.value, '$.Level')
             and json_extract(kept.value, '$.Quantity') >= total)",
};

// The SQL function sum_of(...): a checksum that shows which rows are damaged.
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

static void KeepPrivate(const std::filesystem::path& file)
{
    using enum std::filesystem::perms;
    std::error_code error;
    std::filesystem::permissions(file, owner_read | owner_write, error);
}

static void Move(const std::filesystem::path& from, const std::filesystem::path& to)
{
    std::error_code error;
    for (const char* part : {"-wal", "-shm"})
    {
        std::filesystem::remove(Beside(to, part), error); // a leftover would be read as part of the moved file
        std::filesystem::rename(Beside(from, part), Beside(to, part), error);
    }
    std::filesystem::rename(from, to, error);
}

// Lets one program at a time put the file aside or copy it.
struct Turn
{
    const int folder;
    const bool isMine; // also on network drives that have no locks

    explicit Turn(const std::filesystem::path& file, int ifTaken = 0) // waits, unless it is LOCK_NB
        : folder(open(file.parent_path().c_str(), O_RDONLY | O_CLOEXEC)),
          isMine(flock(folder, LOCK_EX | ifTaken) == 0 || errno != EWOULDBLOCK)
    {
    }
    Turn(const Turn&) = delete;
    ~Turn() { close(folder); }
};

Database::Database(std::filesystem::path file) : _file(std::move(file))
{
    Start();
}

Database::~Database()
{
    Close();
}

void Database::Start()
{
    std::error_code error;
    if (!_file.empty()) std::filesystem::create_directories(_file.parent_path(), error);
    {
        const Turn turn(_file);
        // SQLite would take an empty file for a new one.
        const bool isCut = std::filesystem::file_size(_file, error) == 0 &&
                           std::filesystem::exists(Beside(_file, ".yesterday"), error);
        const bool isSound = Open() && !isCut;
        if (!isSound && !HasMoved()) // else another program is already repairing it
        {
            Close();
            Move(_file, Beside(_file, ".unread"));
            Logger::Error(
                "What is known of the players is damaged. It was put aside; they go on with what can be read of it",
                Owner::Default, {{"file", Beside(_file, ".damaged")}});
        }
        if (!isSound) Open();
    }
    _isReady = _problem.empty() && Rescue() && BringUpToDate();
    if (!_isReady) return;
    // Empties the write-ahead log that a killed program leaves behind: damage in it would go unnoticed.
    sqlite3_wal_checkpoint_v2(_connection, nullptr, SQLITE_CHECKPOINT_TRUNCATE, nullptr, nullptr);
    CopyDaily();
}

// Returns false only if the file is damaged.
bool Database::Open()
{
    Close();
    Note(sqlite3_open(_file.empty() ? ":memory:" : _file.c_str(), &_connection));
    if (!_file.empty()) KeepPrivate(_file); // SQLite gives the files beside it the same permissions
    sqlite3_busy_timeout(_connection, 5000);
    int stays = 1; // keeps the log files: on a full disk there would be no room for new ones
    sqlite3_file_control(_connection, nullptr, SQLITE_FCNTL_PERSIST_WAL, &stays);
    sqlite3_create_function(_connection, "sum_of", -1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, &Sum, nullptr,
                            nullptr);
    Note(sqlite3_exec(_connection, tables, nullptr, nullptr, nullptr));
    return IsSound();
}

bool Database::IsSound()
{
    bool isSound = true;
    Run("pragma quick_check(1)", {}, [&](const Row& row) { isSound = row[0] == "ok"; });
    Run("select 1 from kept where sum <> sum_of(owner, record, field, key, value) limit 1", {},
        [&](const Row&) { isSound = false; });
    const int result = sqlite3_errcode(_connection);
    return isSound && result != SQLITE_CORRUPT && result != SQLITE_NOTADB;
}

bool Database::BringUpToDate()
{
    std::size_t done = 0;
    Run("begin immediate");
    Run("pragma user_version", {}, [&](const Row& row) { done = std::strtoul(row[0].data(), nullptr, 10); });
    for (std::size_t i = done; i < std::size(changes); i++) Run(changes[i]);
    if (done < std::size(changes))
    {
        Run("update kept set sum = sum_of(owner, record, field, key, value) where sum is not null");
        const std::string version = "pragma user_version = " + std::to_string(std::size(changes));
        if (_problem.empty()) Note(sqlite3_exec(_connection, version.c_str(), nullptr, nullptr, nullptr));
    }
    if (!Commit()) return false;
    if (done > std::size(changes)) _problem = "a newer version of the game has written it";
    return _problem.empty();
}

// Whether somebody has deleted the file, or put another one there.
bool Database::HasMoved()
{
    int hasMoved = 0;
    sqlite3_file_control(_connection, nullptr, SQLITE_FCNTL_HAS_MOVED, &hasMoved);
    return hasMoved;
}

void Database::Close()
{
    for (const auto& [text, statement] : _statements) sqlite3_finalize(statement);
    _statements.clear();
    sqlite3_close(std::exchange(_connection, nullptr));
    _version.clear();
    _problem.clear();
}

void Database::CopyDaily()
{
    _nextCopy = Clock::Seconds() + 3600; // looks again then, since there may have been no room for a copy
    std::error_code error;
    const auto copy = Beside(_file, ".yesterday"), fresh = Beside(_file, ".new");
    const auto written = std::filesystem::last_write_time(copy, error);
    const auto isFresh = [&] { // a copy from the future isn't fresh either: the clock was set back
        return std::chrono::abs(std::filesystem::file_time_type::clock::now() - written) < std::chrono::hours(24);
    };
    if (_file.empty() || (!error && isFresh())) return;
    const Turn turn(_file, LOCK_NB);
    if (!turn.isMine) return;
    std::filesystem::remove(fresh, error);
    if (IsSound()) Run("vacuum into ?", {fresh.native()}); // else the last good copy stays
    KeepPrivate(fresh);
    if (_problem.empty()) std::filesystem::rename(fresh, copy, error);
    for (const char* part : {"", "-journal"}) // half a copy would take the room that players need
        std::filesystem::remove(Beside(fresh, part), error);
    _problem.clear(); // the game goes on without a copy
}

// Copies the readable rows of a damaged file. Reading stops at a damaged page, so it starts from both ends. The rows in
// between come from yesterday's copy. If the program is killed meanwhile, the next one starts over.
bool Database::Rescue()
{
    const auto damaged = Beside(_file, ".unread"), yesterday = Beside(_file, ".yesterday");
    if (_file.empty() || !std::filesystem::exists(damaged)) return true;
    Run("begin immediate");
    if (!std::filesystem::exists(damaged)) return Commit(); // another program has rescued the file

    using Place = std::vector<std::string>; // a row's key, in the order of the table
    Place first, last;                      // the rows between them couldn't be read
    std::set<Place> lost;                   // single damaged rows, by place and by sum: either may be wrong
    const auto placeOf = [](const Row& row) {
        Place place(row.begin(), row.begin() + 4);
        place[0].insert(0, 20 - std::min<std::size_t>(place[0].size(), 20), ' '); // pads numbers, so that they sort
        return place;
    };
    const auto keep = [this](const Row& row) {
        Run("insert or ignore into kept values(?, ?, ?, ?, ?, ?)", {row.begin(), row.begin() + 6});
    };
    const auto read = [&](Place& end) {
        return [&](const Row& row) {
            end = placeOf(row);
            if (!row[5].data() || row[5] == row[6]) return keep(row);
            lost.insert({end, {std::string(row[5])}});
        };
    };
    // Each file has a connection of its own: unreadable data ends that connection's transaction, not this one.
    const auto readFrom = [](const std::filesystem::path& file, const char* statement, const auto& visit) {
        Database old;
        old.Run("attach ? as old", {file.native()});
        old.Run(statement, {}, visit);
    };
    readFrom(damaged,
             "select *, sum_of(owner, record, field, key, value) from old.kept order by owner, record, field, key",
             read(first));
    readFrom(damaged,
             "select *, sum_of(owner, record, field, key, value) from old.kept "
             "order by owner desc, record desc, field desc, key desc",
             read(last));
    if (std::filesystem::exists(yesterday))
        readFrom(yesterday,
                 "select * from old.kept where sum is null or sum = sum_of(owner, record, field, key, value)",
                 [&](const Row& row) {
                     const Place place = placeOf(row);
                     if (lost.contains(place) || lost.contains({std::string(row[5])}) ||
                         (place > first && (last.empty() || place < last)))
                         keep(row);
                 });
    if (!Commit()) return false;
    Sync();
    Move(damaged, Beside(_file, ".damaged"));
    return true;
}

void Database::Note(int result)
{
    if (result != SQLITE_OK && result != SQLITE_DONE && _problem.empty()) _problem = sqlite3_errmsg(_connection);
}

bool Database::Begin()
{
    Rollback(); // a transaction that was never ended
    if (!_isReady || HasMoved()) Start();
    std::error_code error;
    if (_isReady && std::filesystem::space(_file, error).available < 1 << 20) // SQLite's log would take the last room
        sqlite3_wal_checkpoint_v2(_connection, nullptr, SQLITE_CHECKPOINT_PASSIVE, nullptr, nullptr);
    if (_isReady) Run("begin immediate");
    if (_isReady && _problem.empty()) return true;
    Logger::Error("The players' file can't be used", Owner::Default, {{"file", _file}, {"reason", _problem}});
    return false;
}

bool Database::MustBeRead()
{
    const std::string before = _version;
    Run("pragma data_version", {}, [this](const Row& row) { _version = row[0]; });
    return before != _version;
}

bool Database::Commit()
{
    if (_problem.empty()) Run("commit");
    _hasUnsynced |= _problem.empty();
    if (_problem.empty()) return true;
    Logger::Error("What the player does can't be kept", Owner::Default, {{"file", _file}, {"reason", _problem}});
    Rollback();
    return false;
}

void Database::Sync()
{
    if (!std::exchange(_hasUnsynced, false)) return;
    sqlite3_file* log = nullptr;
    sqlite3_file_control(_connection, nullptr, SQLITE_FCNTL_JOURNAL_POINTER, &log);
    if (log && log->pMethods && log->pMethods->xSync(log, SQLITE_SYNC_NORMAL) != SQLITE_OK)
        Logger::Error("A power cut may take what players have just done", Owner::Default, {{"file", _file}});
    if (Clock::Seconds() >= _nextCopy) CopyDaily(); // servers may run for weeks
}

void Database::Rollback()
{
    if (!_problem.empty()) _version.clear(); // what was read may be incomplete
    _problem.clear();
    if (!sqlite3_get_autocommit(_connection)) Run("rollback"); // on a full disk, SQLite may have done it
}

void Database::Run(const char* text, const std::vector<Value>& values, const std::function<void(const Row&)>& visit)
{
    if (!_problem.empty()) return; // SQLite may have ended the transaction: this would be committed by itself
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
