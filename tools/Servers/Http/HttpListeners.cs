namespace Hexmarch.Servers;

using System.Net;
using System.Net.Sockets;
using Microsoft.AspNetCore.Connections;
using Microsoft.AspNetCore.Server.Kestrel.Transport.Sockets;
using Microsoft.Extensions.Logging.Abstractions;

/// <summary>Opens the port for HTTP, whose connections are accepted by <see cref="OpenConnections"/>.</summary>
internal sealed class HttpListeners(OpenConnections connections, SocketConnectionFactoryOptions options)
    : IConnectionListenerFactory
{
    public ValueTask<IConnectionListener> BindAsync(EndPoint endpoint, CancellationToken cancellationToken = default)
    {
        var socket = OpenConnections.Listen(endpoint);
        return new(new Listener(socket, connections, new(options, NullLogger.Instance)));
    }

    private sealed class Listener(Socket socket, OpenConnections connections, SocketConnectionContextFactory contexts)
        : IConnectionListener
    {
        public EndPoint EndPoint { get; } = socket.LocalEndPoint!;

        public async ValueTask<ConnectionContext?> AcceptAsync(CancellationToken cancellationToken = default)
        {
            while (await connections.Accept(socket) is { } connection)
            {
                try
                {
                    return contexts.Create(connection);
                }
                catch (ObjectDisposedException)
                {
                    // It has just had to make room for another one.
                }
            }
            return null;
        }

        public ValueTask UnbindAsync(CancellationToken cancellationToken = default)
        {
            socket.Dispose();
            return default;
        }

        public ValueTask DisposeAsync()
        {
            socket.Dispose();
            contexts.Dispose();
            return default;
        }
    }
}
