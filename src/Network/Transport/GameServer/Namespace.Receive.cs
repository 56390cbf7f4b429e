/*
 * Handles the packets that the server sends to one namespace, in two stages. DispatchAsync runs on
 * the receive thread, where it updates the connection state, answers events and completes replies
 * that need no particular thread. When it returns false, the same packet is meant for DispatchSync
 * on the main thread, which tells the listener about connects, disconnects and errors and
 * completes the replies that asked for that thread. Both stages work on the volatile _state and
 * the waiting callbacks in _replies, and both log an exception and drop the packet.
 */
namespace Kiv.Halvex.Network;

public sealed partial class Namespace
{
    /// <summary>On the receive thread. False when the packet is also for <see cref="DispatchSync"/>.</summary>
    public bool DispatchAsync(NsData packet) => DispatchAsync(packet, listener is null ? null : listener.OnEvent);

    private bool DispatchAsync(NsData packet, Func<byte, object?[], object?[]?>? answer)
    {
        try
        {
            switch (packet.type)
            {
                case DataType.Connect:
                    _state = ConnectionState.Connected;
                    return false;
                case DataType.Disconnect:
                    OnDisconnected();
                    return false;
                case DataType.Event:
                    OnEvent(packet, answer);
                    return true;
                // Peeking leaves the reply in the table, so that OnAck can still take it when
                // DispatchSync gets the packet. An id that is not waiting falls through to the
                // next case and is answered with an error from this thread.
                case DataType.Ack when _replies.TryPeek(packet.id, out var reply) && reply.NeedSync:
                    return false;
                case DataType.Ack:
                    OnAck(packet);
                    return true;
                case DataType.Error:
                    return false;
                case DataType.Protocol:
                    protocol = (packet.data as string).ToProtocol();
                    return true;
                default:
                    LogTools.Error("Namespace accept error type:{0}", [packet.type]);
                    return true;
            }
        }
        catch (Exception error)
        {
            // Returning true after a failure keeps DispatchSync from handling the same packet a
            // second time.
            ReportDropped(packet, error);
            return true;
        }
    }

    /// <summary>On the main thread. A connect after a reconnect is reported like the first one.</summary>
    public void DispatchSync(NsData packet)
    {
        try
        {
            switch (packet.type)
            {
                case DataType.Connect when _state == ConnectionState.Reconnecting:
                    OnReconnected();
                    break;
                case DataType.Connect:
                    listener?.OnConnect(true);
                    break;
                case DataType.Disconnect:
                    listener?.OnDisconnect();
                    break;
                case DataType.Ack:
                    OnAck(packet);
                    break;
                case DataType.Error:
                    OnError(packet.id, Items.TextOf(packet.data));
                    break;
            }
        }
        catch (Exception error)
        {
            ReportDropped(packet, error);
        }
    }

    /// <summary>The next connect is sent again.</summary>
    private void OnDisconnected()
    {
        _state = ConnectionState.Disconnected;
        needConnect = false;
    }

    private void OnReconnected()
    {
        _state = ConnectionState.Connected;
        listener?.OnReconnect(true);
        if (nsp.Length > 0)
            InlineReconnect();
    }

    private void OnEvent(NsData packet, Func<byte, object?[], object?[]?>? answer)
    {
        // The first element is the event's byte and the rest are its parameters: [7, "a"] reaches
        // the handler as 7 and ["a"]. Other data throws, and DispatchAsync logs that and drops the
        // packet.
        var values = packet.data as object?[] ?? throw new InvalidDataException("an event is no array");
        if (values.Length == 0)
        {
            Error("event is miss");
            return;
        }
        // Without a listener the reply is null, yet a packet with an id above 0 is still
        // acknowledged. If the handler throws, no acknowledgement goes out.
        var reply = answer?.Invoke(new Items(values).Byte(0), values[1..]);
        if (packet.id > 0)
            Send(DataType.Ack, packet.id, reply);
    }

    private void OnAck(NsData packet)
    {
        // No reply waits under an id that Disconnect has cleared, so a late acknowledgement ends
        // in an error packet to the server.
        if (_replies.TryTake(packet.id, out var reply))
            reply.Callback(packet.data as object?[], null);
        else
            Error("Ack is error, id is miss," + packet.id);
    }

    private void OnError(int id, string text)
    {
        // A request from before an outage may be refused while the namespace connects again.
        if (_replies.TryTake(id, out var reply))
        {
            reply.Callback(null, text);
            return;
        }

        // Kept because OnDisconnected overwrites _state, and the branches below need the state in
        // which the refusal arrived.
        var before = _state;
        if (before is ConnectionState.Reconnecting or ConnectionState.Connecting)
            OnDisconnected();

        if (before == ConnectionState.Reconnecting)
        {
            listener?.OnReconnect(false);
        }
        else if (before == ConnectionState.Connecting)
        {
            listener?.OnConnect(false);
        }
        else
        {
            LogTools.Warn("Namespace accept error :{0}", [text]);
            // Two logins after an outage connect twice, and the second refusal is no news.
            if (before == ConnectionState.Connected)
                listener?.OnError(text);
        }
    }

    private void ReportDropped(NsData packet, Exception error) =>
        NetworkLog.Caught($"Namespace {nsp.FirstOrDefault()}: {packet.type} is dropped", error);
}
