// Fuzzes the messages to and from the servers.
#include "KeltoNetworking/Messages.h"
#include "KeltoNetworking/Gzip.h"
#include "KeltoNetworking/game/envelopes_generated.h"
#include "tests/fuzz/Fuzz.h"

static const std::vector<const MessageType*>& Types()
{
    static const auto types = [] {
        std::vector<const MessageType*> all;
        for (const auto& [id, type] : gamemsg::Messages()) all.push_back(type);
        for (const auto& [id, type] : matchmsg::Messages()) all.push_back(type);
        return all;
    }();
    return types;
}

// The first two bytes of the input say which message follows. Input without a known message is unzipped.
void Try(std::string_view input)
{
    if (input.size() < 2) return;
    const auto* bytes = reinterpret_cast<const std::uint8_t*>(input.data());
    const std::size_t kind = bytes[0] + bytes[1] * 256u;
    const std::span message(bytes + 2, input.size() - 2);
    if (kind < Types().size())
    {
        const MessageType& type = *Types()[kind];
        if (const auto read = type.parse(message))
            Check(type.parse(type.pack(read.get())) != nullptr, "what was written can't be read");
    }
    else if (const auto unzipped = Gunzip(message); unzipped && !unzipped->empty())
        Check(Gunzip(Gzip(*unzipped)) == unzipped, "it is another text after it was zipped and unzipped");
}

std::vector<std::string> Examples()
{
    std::vector<std::string> examples;
    const auto add = [&](std::size_t kind, const std::vector<std::uint8_t>& bytes) {
        examples.push_back({static_cast<char>(kind % 256), static_cast<char>(kind / 256)});
        examples.back().append(bytes.begin(), bytes.end());
    };
    const auto nothing = PackMessage(gamemsg::PingRequestT()); // an empty table is an empty message of any type
    for (std::size_t kind = 0; kind < Types().size(); kind++)
        if (const auto empty = Types()[kind]->parse(nothing)) add(kind, Types()[kind]->pack(empty.get()));
    add(0xffff, Gzip(nothing));
    return examples;
}
