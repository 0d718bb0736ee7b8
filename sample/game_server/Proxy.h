#pragma once
// Simulates a bad connection between the game and its servers: a given request fails, every n-th answer is lost, or
// all come late. All else goes through.
//
//     Proxy proxy(EntryPoint::LocalPlatform());
//     proxy.Spoil("/player/v2/account/login", Proxy::Fault::Nonsense);
//     for (const std::string& what : proxy.Asked()) ...       // addresses, and names of messages to the game server
#include "KeltoNetworking/Messages.h"
#include "KeltoNetworking/game/envelopes_generated.h"
#include "sample/servers/HttpServer.h"
#include <atomic>
#include <mutex>
#include <set>

class Proxy
{
  public:
    enum class Fault
    {
        None,
        Broken,
        Nonsense,
        Blank, // a reply without content
        Refused,
        Lost,           // the request is done, but its answer doesn't arrive
        LostOnce,       // only the next answer is lost
        LostThenRefused // the next answer is lost, and further requests are refused
    };

    explicit Proxy(const std::string& servers, std::uint16_t port = 0)
        : _servers(servers.substr(0, servers.find_last_not_of('/') + 1)),
          _server([this](const HttpRequest& request) { return Serve(request); }, {}, port)
    {
    }

    std::string Url() const { return _server.Url(""); }

    // The fault stays until another one is chosen.
    void Spoil(std::string what, Fault fault)
    {
        std::lock_guard guard(_lock);
        _spoilt = std::move(what);
        _fault = fault;
    }

    // Loses every n-th answer; none if 0.
    void LoseEvery(int answers) { _loseEvery = answers; }
    void AnswerAfter(double seconds) { _server.AnswerAfter(seconds); }

    // What was requested since the last call, without duplicates.
    std::set<std::string> Asked()
    {
        std::lock_guard guard(_lock);
        return std::exchange(_asked, {});
    }

  private:
    static std::string NameOf(const HttpRequest& request)
    {
        if (request.url != "/msg") return request.url.substr(0, request.url.find('?'));
        const auto* bytes = reinterpret_cast<const std::uint8_t*>(request.body.data());
        const auto message = ParseMessage<gamemsg::RequestT>({bytes, request.body.size()});
        return message ? std::string(gamemsg::Messages().GetMessageName(message->MessageType)) : "";
    }

    HttpResponse Serve(HttpRequest request)
    {
        const std::string name = NameOf(request);
        Fault fault = Fault::None;
        {
            std::lock_guard guard(_lock);
            _asked.insert(name);
            if (name == _spoilt) fault = _fault;
            if (fault == Fault::LostOnce) _fault = Fault::None;
            if (fault == Fault::LostThenRefused) _fault = Fault::Refused;
        }
        switch (fault)
        {
        case Fault::Broken: return {500, {}, R"({"errorCode": "broken"})"};
        case Fault::Nonsense: return {200, {}, "<html>Welcome to the hotel's network</html>"};
        case Fault::Blank: return {200, {}, "{}"};
        case Fault::Refused: return {400, {}, R"({"errorCode": "refused"})"};
        default: break;
        }
        request.url = _servers + request.url;
        std::erase_if(request.headers, [](const auto& header) {
            return header.first == "Host" || header.first == "Content-Length" || header.first == "Accept";
        });
        const auto answer = WebRequestSender::SendFromThread(std::move(request)).get();
        if (!answer || fault != Fault::None) return {503};
        if (const int every = _loseEvery; every > 0 && ++_answers % every == 0) return {HttpServer::brokenOff};
        HttpResponse response{answer->status, {}, answer->body};
        const std::string own = Url();
        for (std::size_t at = 0; (at = response.body.find(_servers, at)) != std::string::npos; at += own.size())
            response.body.replace(at, _servers.size(), own);
        return response;
    }

    std::string _servers, _spoilt;
    std::mutex _lock;
    std::set<std::string> _asked;
    Fault _fault = Fault::None;
    std::atomic<int> _loseEvery = 0;
    int _answers = 0;
    HttpServer _server;
};
