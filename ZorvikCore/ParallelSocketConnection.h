#pragma once
// Pumps an open WebSocket: one thread sends what is in one queue, another puts what arrives into the other.
//
//     co_await ParallelSocketConnection::Run(socket, cancel.Token(), toSend, received, logger);
//
// Ends when the connection has ended: by the peer, by the token (after a closing handshake of at most 10 s) or by an
// error, with which the task then fails. Both threads have ended by then.
#include "ZorvikCore/ClientWebSocket.h"
#include "ZorvikCore/NetLogger.h"
#include "ZorvikCore/SocketDataQueue.h"

struct ParallelSocketConnection
{
    // `logger` may be null.
    static Task<> Run(std::shared_ptr<ClientWebSocket> socket, CancellationToken externalCancel,
                      std::shared_ptr<SocketDataQueue> dataSource, std::shared_ptr<SocketDataQueue> dataReceiver,
                      std::shared_ptr<INetLogger> logger);
};
