#include "ZorvikCore/ParallelSocketConnection.h"
#include "ZorvikCore/Md5.h"
#include <thread>

namespace
{
constexpr double SecondsToClose = 10;

class Pump
{
  public:
    // A thread whose end a flow can wait for.
    struct Loop
    {
        CancellationSource ended;
        std::exception_ptr error;
        std::thread thread;
    };

    Loop sending, receiving;

    Pump(std::shared_ptr<ClientWebSocket> socket, CancellationToken externalCancel,
         std::shared_ptr<SocketDataQueue> dataSource, std::shared_ptr<SocketDataQueue> dataReceiver,
         std::shared_ptr<INetLogger> logger)
        : _socket(std::move(socket)), _externalCancel(std::move(externalCancel)), _dataSource(std::move(dataSource)),
          _dataReceiver(std::move(dataReceiver)), _logger(std::move(logger))
    {
        Start(sending, &Pump::PushMessages);
        Start(receiving, &Pump::ReceiveMessages);
    }

    ~Pump()
    {
        _internalCancel.Cancel();
        _interruptSending.Cancel();
        _closeTimeout.Cancel();
        sending.thread.join();
        receiving.thread.join();
    }

  private:
    void Start(Loop& loop, void (Pump::*run)())
    {
        loop.thread = std::thread([this, &loop, run] {
            try
            {
                (this->*run)();
            }
            catch (...)
            {
                loop.error = std::current_exception();
                if (_logger) _logger->LogException(loop.error, "Exception during push Task");
            }
            _internalCancel.Cancel();
            _interruptSending.Cancel();
            loop.ended.Cancel();
        });
    }

    void PushMessages()
    {
        SocketMessage message{.dataArray = ByteArray(1024)};
        while (!_internalCancel.IsCancelled())
        {
            if (_externalCancel.IsCancelled())
            {
                _closeTimeout.CancelAfter(SecondsToClose);
                Log("Initiating external cancel");
                _internalCancel.Cancel();
                _socket->Close("start close", _closeTimeout.Token());
            }
            else if (_dataSource->TryCopyNextMessageFromQueue(message))
            {
                Log("starting send socket msg", {{"msg_id", message.id.Str()}, {"dataHash", Hash(message.Bytes())}});
                _socket->Send(message.Bytes(), _interruptSending.Token());
            }
            else
                _interruptSending.Token().WaitFor(0.01);
        }
    }

    void ReceiveMessages()
    {
        while (const auto message = _socket->Receive(_internalCancel.Token()))
        {
            Log("Full message received", {{"dataHash", Hash(message->bytes)}});
            _dataReceiver->CopyMessageToQueue(message->bytes);
            if (message->isClose) return;
        }
    }

    void Log(std::string_view text, const LogFields& data = {}) const
    {
        if (_logger) _logger->Log(text, data);
    }

    std::string Hash(std::span<const std::uint8_t> message) const
    {
        if (!_logger || _logger->Verbosity() != LogVerbosity::HIGH) return {};
        return Md5({reinterpret_cast<const char*>(message.data()), message.size()});
    }

    const std::shared_ptr<ClientWebSocket> _socket;
    const CancellationToken _externalCancel;
    const std::shared_ptr<SocketDataQueue> _dataSource, _dataReceiver;
    const std::shared_ptr<INetLogger> _logger;
    const CancellationSource _internalCancel, _closeTimeout;
    // Cancelled along with _internalCancel or _externalCancel, because a send blocks while the peer doesn't read.
    const CancellationSource _interruptSending;
    const CancellationToken::Registration _external =
        _externalCancel.OnCancel([interrupt = _interruptSending] { interrupt.Cancel(); });
};
} // namespace

Task<> ParallelSocketConnection::Run(std::shared_ptr<ClientWebSocket> socket, CancellationToken externalCancel,
                                     std::shared_ptr<SocketDataQueue> dataSource,
                                     std::shared_ptr<SocketDataQueue> dataReceiver, std::shared_ptr<INetLogger> logger)
{
    const Pump pump(socket, externalCancel, dataSource, dataReceiver, logger);
    for (const Pump::Loop* loop : {&pump.receiving, &pump.sending})
    {
        co_await CancelNotice(loop->ended.Token()).Get();
        if (loop->error) std::rethrow_exception(loop->error);
    }
}
