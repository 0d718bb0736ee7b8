#pragma once
// What the local servers keep about players, in an SQLite file that survives kills, power cuts and a full disk. All
// that is written between Begin and Commit is one transaction. Several programs may use the file at once.
//
//     Database database(folder / "players.db");
//     database.Begin();
//     database.Run("delete from kept where owner = ? and record = ?", {12, "Letters"});
//     if (!database.Commit()) ...                         // the disk is full: nothing was written
//
// Table `kept` has the fields of Records.h, as JSON: `sqlite3 players.db "select * from kept"` shows them. After
// changing a row by hand, set its `sum` to null.
// Table `answers` has the latest replies, for clients that retry because a reply was lost.
#include <cstdint>
#include <filesystem>
#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

class Database
{
  public:
    // Without a path, everything is in memory only. A damaged file is logged and put aside; what can be read of it is
    // kept, and the rest comes from yesterday's copy.
    explicit Database(std::filesystem::path file = {});
    ~Database();

    // Waits for the transactions of other programs. False if the file can't be used at present.
    bool Begin();
    const std::string& Problem() const { return _problem; } // why Begin has failed
    bool MustBeRead(); // others have written since, or reading failed: everything has to be read again
    bool Commit();
    void Sync(); // makes all commits so far survive a power cut; may take longer than everything else
    void Rollback();

    using Value = std::variant<std::int64_t, std::string_view>; // a view without data is null, also in rows
    using Row = std::vector<std::string_view>;
    void Run(const char* statement, const std::vector<Value>& values = {},
             const std::function<void(const Row&)>& visit = {});

  private:
    void Start();
    bool Open();
    bool IsSound();
    bool BringUpToDate();
    bool HasMoved();
    void Close();
    void CopyDaily();
    bool Rescue();
    void Note(int result);

    const std::filesystem::path _file;
    sqlite3* _connection = nullptr;
    bool _isReady = false;
    std::map<const char*, sqlite3_stmt*> _statements; // by the addresses of their texts
    std::string _version;                             // changes when others write
    bool _hasUnsynced = false;
    double _nextCopy = 0; // by Clock::Seconds()
    std::string _problem; // the first failure of this transaction: no further statement runs
};
