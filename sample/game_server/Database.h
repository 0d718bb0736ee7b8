#pragma once
// What the local servers know of all players, in a file (SQLite) that outlives kills, power cuts and a full disk. What
// is written between Begin and Commit is there as a whole or not at all. Several programs may use it at once.
//
//     Database database(folder / "players.db");
//     database.Begin();
//     database.Run("delete from kept where owner = ? and record = ?", {12, "Letters"});
//     if (!database.Commit()) ...                         // the disk is full: nothing of it has happened
//
// Table `kept` has the fields of Records.h, as JSON: `sqlite3 players.db "select * from kept"` shows them to anybody.
// Whoever changes a row by hand sets its `sum` to null.
// Table `answers` has the latest replies, for those who ask again because a reply was lost.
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
    // Without a path nothing outlives this object. A damaged file is logged and put aside; what can be read of it is
    // kept, and the rest is taken from the day before.
    explicit Database(std::filesystem::path file = {});
    ~Database();

    // Waits for the requests of other programs. False where the file can't be used at present.
    bool Begin();
    bool MustBeRead(); // all is read anew, since others have written, or reading has failed
    bool Commit();
    void Sync(); // what was committed outlives a power cut from now on: this may take longer than all else
    void Rollback();

    using Value = std::variant<std::int64_t, std::string_view>; // a view of nothing is null, also in rows
    using Row = std::vector<std::string_view>;
    void Run(const char* statement, const std::vector<Value>& values = {},
             const std::function<void(const Row&)>& visit = {});

  private:
    void Start();
    bool Open();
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
    std::string _problem; // the first failure of this transaction: no further statement runs
};
