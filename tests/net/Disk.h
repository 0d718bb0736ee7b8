#pragma once
// A disk whose power can be cut. What SQLite has synced survives; of everything else, any sectors may:
//
//     Disk disk;                                   // for every database that is opened from now on
//     disk.beforeWriting = [&] { disk.LeaveAfterPowerCut(folder / "players.db", elsewhere / "players.db"); };
#include <cstring>
#include <fstream>
#include <functional>
#include <map>
#include <mutex>
#include <random>
#include <sqlite3.h>
#include <string>
#include <vector>

class Disk
{
  public:
    std::function<void()> beforeWriting; // also before syncing; called on the writer's thread

    Disk()
    {
        present = this;
        _vfs = *_real;
        _vfs.zName = "power";
        _vfs.xOpen = [](sqlite3_vfs*, const char* name, sqlite3_file* file, int flags, int* out) {
            const int result = present->_real->xOpen(present->_real, name, file, flags, out);
            if (result == SQLITE_OK && name) present->Take(name, file);
            return result;
        };
        sqlite3_vfs_register(&_vfs, 1);
    }

    ~Disk()
    {
        sqlite3_vfs_register(_real, 1);
        sqlite3_vfs_unregister(&_vfs);
    }

    void LeaveAfterPowerCut(const std::string& file, const std::string& copy)
    {
        const std::scoped_lock guard(_lock);
        for (const char* part : {"", "-wal"})
        {
            std::string content = _contents[file + part].synced;
            for (const Write& write : _contents[file + part].unsynced)
                for (std::size_t begin = 0; begin <= write.bytes.size(); begin += 512)
                    if (_luck() % 2) Apply({write.place + begin, write.bytes.substr(begin, 512), write.isEnd}, content);
            std::ofstream(copy + part, std::ios::binary) << content;
        }
    }

  private:
    struct Write
    {
        std::size_t place;
        std::string bytes;
        bool isEnd = false; // of the file
    };

    struct Content
    {
        std::string synced;
        std::vector<Write> unsynced;
    };

    struct Open
    {
        std::string name;
        const sqlite3_io_methods* real;
        sqlite3_io_methods methods;
    };

    static void Apply(const Write& write, std::string& content)
    {
        if (write.isEnd || content.size() < write.place + write.bytes.size())
            content.resize(write.place + write.bytes.size());
        std::copy(write.bytes.begin(), write.bytes.end(), content.begin() + static_cast<std::ptrdiff_t>(write.place));
    }

    void Take(const char* name, sqlite3_file* file)
    {
        const std::scoped_lock guard(_lock);
        Open& open = _open[file] = {name, file->pMethods, *file->pMethods};
        open.methods.xWrite = [](sqlite3_file* of, const void* bytes, int size, sqlite3_int64 place) {
            present->Note(of, {static_cast<std::size_t>(place),
                               {static_cast<const char*>(bytes), static_cast<std::size_t>(size)}});
            return present->_open[of].real->xWrite(of, bytes, size, place);
        };
        open.methods.xTruncate = [](sqlite3_file* of, sqlite3_int64 size) {
            present->Note(of, {static_cast<std::size_t>(size), "", true});
            return present->_open[of].real->xTruncate(of, size);
        };
        open.methods.xSync = [](sqlite3_file* of, int flags) {
            present->Note(of, {});
            return present->_open[of].real->xSync(of, flags);
        };
        file->pMethods = &open.methods;
    }

    // Records a write; one that changes nothing is a sync.
    void Note(sqlite3_file* file, Write write)
    {
        if (beforeWriting) beforeWriting();
        const std::scoped_lock guard(_lock);
        Content& content = _contents[_open[file].name];
        if (write.isEnd || !write.bytes.empty()) return content.unsynced.push_back(std::move(write));
        for (const Write& one : content.unsynced) Apply(one, content.synced);
        content.unsynced.clear();
    }

    static inline Disk* present = nullptr;
    sqlite3_vfs* const _real = sqlite3_vfs_find(nullptr);
    sqlite3_vfs _vfs;
    std::mutex _lock;
    std::map<sqlite3_file*, Open> _open;
    std::map<std::string, Content> _contents;
    std::mt19937 _luck{7};
};
