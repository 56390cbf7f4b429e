/*
 * Hands what the room delivers to the match core's SyncHandle. Messages from clients and from the
 * master pass through TryRead, which splits [type, payload]; a switch then checks the payload's
 * shape where a case needs it and makes the callback. Frames relayed by the room come as packed
 * bytes and take their own path through ReceiveFrame to the same HandleFrame. Until Ready has set
 * _handle, the callbacks are skipped. The start check's state is shared with OnUpdate on the main
 * thread, so it is touched only under _check.
 */
namespace Core;

using Hexmarch;
using Kiv;
using Kiv.Halvex.Core;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using MessagePack;

/// <summary>
/// Handles incoming room messages. Malformed messages are dropped. The room guarantees that only the master's messages
/// arrive as the master's.
/// </summary>
public partial class SyncModule : RoomRuntimeListener
{
    private const byte Disconnected = 3;
    /// <summary>
    /// Frame bytes come from the network, so they are decoded in the mode that resists hash
    /// collisions and bounds nesting depth.
    /// </summary>
    private static readonly MessagePackSerializerOptions UntrustedOptions =
        MessagePackSerializerOptions.Standard.WithSecurity(MessagePackSecurity.UntrustedData);

    /// <summary>How often the master may send the whole match. This peer builds its world anew each time.</summary>
    private readonly Allowance _histories = new(atOnce: 5, perSecond: 1 / 30.0);

    public void ReceiveFromClient(GamePlayer player, object? message)
    {
        if (!TryRead(message, out var type, out var payload))
            return;
        // The sender's id comes from the room's player, not from the payload, so a message cannot
        // name another client as its sender.
        var client = player.UserId;
        LogTools.Action("[SyncModule] ReceiveFromClient: {0}, type={1}", [client, type]);
        switch (type)
        {
            // A master that is still loading ignores checks; it sends its own later.
            case SyncMessageType.Check when ready:
                ReceiveCheck(client);
                break;
            case SyncMessageType.Restart:
                _handle?.HandleRestart(client);
                break;
            case SyncMessageType.Action:
                _handle?.HandleAction(client, payload);
                break;
            case SyncMessageType.GetFrame:
                _handle?.HandleGetFrame(client, payload);
                break;
            // The payload is [frame, hash]. If either is not an integer in the int range, no case
            // matches and the message is ignored.
            case SyncMessageType.Hash
                when payload is object?[] { Length: > 1 } pair
                    && IsInt(pair[0], out var frame)
                    && IsInt(pair[1], out var hash):
                _handle?.HandleHash(client, frame, hash);
                break;
        }
    }

    /// <summary>A client that answers after the match has begun is told to catch up.</summary>
    private void ReceiveCheck(string client)
    {
        bool late;
        bool first;
        // OnUpdate can end the check by timeout at the same moment, so both answers are taken
        // under one lock. The callback and the reply run after it is released.
        lock (_check)
        {
            late = !checking;
            first = !late && checkMap.Add(client);
        }
        // The master repeats its check about once a second, so a client may answer several times.
        // Only the first Add returns true, until OnInit clears the set.
        if (first)
            _handle?.HandleReady(client);
        if (!late)
            return;
        LogTools.Process("[SyncModule] Late Check from {0}, sending Restart", [client]);
        // The client handles Restart by starting its match and requesting the frames from 0.
        Notice(SyncMessageType.Restart, client, null);
    }

    public void ReceiveFromMaster(object? message)
    {
        if (!TryRead(message, out var type, out var payload))
            return;
        LogTools.Process("[SyncModule] ReceiveFromMaster: type={0}, ready={1}, master={2}", [type, ready, master]);
        switch (type)
        {
            // A peer that is not ready stays silent; while the master's check runs, a later one
            // gets the answer. Send does nothing on the master itself.
            case SyncMessageType.Check when ready:
                Send(SyncMessageType.Check, null);
                _handle?.HandleCheck();
                break;
            case SyncMessageType.Start:
                _handle?.HandleStart();
                break;
            // Begins like Start, then asks for the frames from 0, because the match is already
            // under way.
            case SyncMessageType.Restart:
                _handle?.HandleStart();
                RequestAllFrames();
                break;
            // Null commands are allowed: [12, null] reaches HandleFrame as frame 12 with null,
            // while [12, "x"] is ignored.
            case SyncMessageType.Frame
                when payload is object?[] { Length: > 1 } pair
                    && pair[1] is null or object[]
                    && IsInt(pair[0], out var frame):
                _handle?.HandleFrame(frame, pair[1] as object?[]);
                break;
            // The type is matched before the guard runs, so other messages use up nothing of the
            // allowance. Its clock is _time, which OnUpdate advances.
            case SyncMessageType.AllFrame when _histories.Take(_time):
                _handle?.HandleAllFrame(payload);
                break;
            case SyncMessageType.Die:
                _handle?.HandleDie();
                break;
            case SyncMessageType.End:
                _handle?.HandleEnd(payload);
                break;
            case SyncMessageType.Settlement:
                _handle?.HandleSettlement(payload);
                break;
            case SyncMessageType.Error:
                _handle?.HandleError(payload as string ?? "");
                break;
            // Counterpart of BroadcastDesync, which sends ["desync", frame]. Custom messages with
            // another first entry are ignored.
            case SyncMessageType.Custom
                when payload is object?[] { Length: > 1 } custom
                    && custom[0] is DesyncMessage
                    && IsInt(custom[1], out var differing):
                _handle?.HandleDesync(differing);
                break;
        }
    }

    /// <summary>
    /// Reads the bytes that SendFrame packed. Unlike a Frame message, a pack that decodes to null
    /// counts as damaged, and so does an index outside the int range.
    /// </summary>
    public void ReceiveFrame(FrameData frameData)
    {
        LogTools.Action("ReceiveFrame: {0}", [frameData.frameIndex]);
        object?[]? commands = null;
        try
        {
            commands = UntrustedPack.Read<object?[]>(frameData.data, UntrustedOptions);
        }
        catch (InvalidDataException) { }
        if (commands is not null && IsInt(frameData.frameIndex, out var frame))
            _handle?.HandleFrame(frame, commands);
        else
            PlatformLog.Error($"[SyncModule] frame {frameData.frameIndex} is damaged and was dropped");
    }

    public void ReceiveFrameCount(long count) => _handle?.HandleFrameCount((int)count);

    public void OnError(string reason) => _handle?.HandleError(reason);

    public void OnMasterSwitch(GamePlayer newMaster) => _handle?.OnMasterSwitch();

    public void OnReconnect() => _handle?.OnReconnect();

    public void OnPlayerLeave(GamePlayer player, byte exitSubType)
    {
        // The room reports both cases through this one call; only this exit code means a lost
        // connection, and any other counts as leaving.
        if (exitSubType == Disconnected)
            _handle?.OnPlayerDisconnect(player.UserId);
        else
            _handle?.OnPlayerLeave(player.UserId);
    }

    public void ReceiveChat(string senderId, object? message) { }

    /// <summary>
    /// A message that is not an array, or does not begin with an integer, gives false. [4] alone is
    /// a valid Action with a null payload. The code is not checked against the enum: an undefined
    /// one such as 99 is accepted here, but matches no case in the callers.
    /// </summary>
    private static bool TryRead(object? message, out SyncMessageType type, out object? payload)
    {
        var parts = message as object?[] ?? [];
        payload = parts.Length > 1 ? parts[1] : null;
        var isMessage = IsInt(parts.Length > 0 ? parts[0] : null, out var code);
        type = (SyncMessageType)code;
        return isMessage;
    }

    /// <summary>MessagePack decodes an integer as the narrowest type that holds it.</summary>
    private static bool IsInt(object? value, out int number)
    {
        long? wide = value switch
        {
            int n => n,
            byte n => n,
            sbyte n => n,
            short n => n,
            ushort n => n,
            uint n => n,
            long n => n,
            ulong n and <= long.MaxValue => (long)n,
            _ => null,
        };
        // Keeps the low 32 bits and then compares with the full value, so a number that does not
        // fit is refused: 4294967297 becomes 1, which differs. For a value that is no integer,
        // wide is null and equals no number.
        number = unchecked((int)(wide ?? 0));
        return wide == number;
    }
}
