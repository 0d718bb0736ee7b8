#pragma once
// Stores the player's secrets, such as a login token. On disk they are encrypted with a key that is stored elsewhere
// and created when first needed. Secrets never go into a log. If the disk was full, the write is retried when the
// program leaves the foreground, comes back to it, or ends.
//
//     engine->Part<CredentialStore>().Set("token", token);       // written at once
#include "engine/device/Files.h"
#include <map>

namespace engine
{
class CredentialStore : public EnginePart
{
  public:
    CredentialStore();

    std::optional<std::string> Get(const std::string& key) const;
    bool Set(const std::string& key, const std::string& secret); // false if it can only be remembered for this run
    bool Delete(const std::string& key);
    bool DeleteAll();

    void OnStep(Step) override {}
    void OnClose() override { SaveRest(); }

  private:
    bool Save();
    void SaveRest();
    void OnFocusChanged(bool) { SaveRest(); }

    std::filesystem::path _file, _keyFile;
    std::map<std::string, std::string> _secrets;
    bool _isWritten = true;
};
} // namespace engine
