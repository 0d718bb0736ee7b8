#pragma once
// Pumps an open WebSocket: one thread sends what lies in a queue, another puts there what arrives.
//
//     co_await ParallelSocketConnection::Run(socket, cancel.Token(), toSend, received, logger);
//
// Ends when the connection has ended: by the peer, by the token (it says goodbye first, for at most 10 s) or by an
// error, which the task then fails with. Both threads are gone by then.
#include "ZorvikCore/ClientWebSocket.h"
#include "ZorvikCore/NetLogger.h"
#include "ZorvikCore/SocketDataQueue.h"

struct ParallelSocketConnection
{
    // The logger may be absent.
    static Task<> Run(std::shared_ptr<ClientWebSocket> socket, CancellationToken externalCancel,
                      std::shared_ptr<SocketDataQueue> dataSource, std::shared_ptr<SocketDataQueue> dataReceiver,
                      std::shared_ptr<INetLogger> logger);
};
