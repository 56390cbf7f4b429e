/*
 * Decodes what the server pushes and passes it to the status and data listeners. OnAcceptAsync
 * sorts by code: switches of map, level and mode go to the status listener, a batch of notices to
 * OnNotices. That method unpacks each entry, and OnAcceptNotice builds the typed record for the
 * data listener. Without a listener, its messages are dropped.
 */
namespace Kiv.Halvex.Logic;

using Kiv.Halvex.Network;

/// <summary>What the server sends. It reaches the listeners on the receive thread.</summary>
public partial class ChessService
{
    public bool OnAcceptAsync(byte code, MessageReader message)
    {
        switch ((ChessEvent)code)
        {
            case ChessEvent.OnNotice:
                OnNotices(new(message.ReadObject()));
                return true;
            case ChessEvent.OnSwitchMap:
                // With no status listener the argument is not evaluated: the body stays unread,
                // and the message still counts as handled.
                _status?.OnSwitchMap(message.ReadString() ?? "");
                return true;
            case ChessEvent.OnSwitchLevel:
                _status?.OnSwitchLevel(FirstByte(message));
                return true;
            case ChessEvent.OnSwitchMode:
                _status?.OnSwitchMode(FirstByte(message));
                return true;
            default:
                return false;
        }
    }

    public void OnAcceptSync(byte code, object?[]? objects) { }

    /// <summary>A damaged record, or a listener that throws, costs one notice. A damaged entry costs the rest.</summary>
    private static void OnNotices(Items batch)
    {
        for (var index = 0; index < batch.Count; index++)
        {
            if (batch[index] is null)
                continue;
            var entry = batch.Nested(index);
            // An entry holds notice, payload and an optional time; two items give time 0. The
            // local keeps one listener for the whole notice, even if a join replaces the field
            // meanwhile.
            if (entry.OptionalBytes(1) is not { } payload || _data is not { } listener)
                continue;
            var notice = (ChessNotice)entry.Byte(0);
            var time = entry.Count > 2 ? entry.Long(2) : 0;
            // The payload is itself an encoded array, decoded inside the guard so that a damaged
            // one does not end the loop.
            NetworkLog.Guard(
                $"[ Chess ] {notice}",
                () => OnAcceptNotice(listener, notice, new(Wire.Require<object?[]>(payload)), time)
            );
        }
    }

    private static void OnAcceptNotice(ChessDataListener listener, ChessNotice notice, Items record, long time)
    {
        switch (notice)
        {
            case ChessNotice.OnMessage:
                listener.OnMessage(ReceiveMessage.Read(record, time));
                break;
            case ChessNotice.OnMoveData:
                listener.OnMoveData(MoveData.Read(record, time));
                break;
            case ChessNotice.OnUpdateData:
                listener.OnUpdateData(UpdateData.Read(record, time));
                break;
            case ChessNotice.OnDestroyData:
                listener.OnDestroyData(DestroyData.Read(record, time));
                break;
            case ChessNotice.OnCreateData:
                listener.OnCreateData(ChessSingleData.Read(record, time));
                break;
            case ChessNotice.OnBatchData:
                // Null items are skipped: [a, null, b] gives two calls with the same time. If b
                // fails to decode, a has already been delivered.
                foreach (var index in Enumerable.Range(0, record.Count).Where(index => record[index] is not null))
                    listener.OnCreateData(ChessSingleData.Read(record.Nested(index), time));
                break;
            case ChessNotice.OnSingleNode:
                listener.OnSingleNode(UpdateNode.Read(record));
                break;
            default:
                throw new InvalidDataException($"Notice Event is error:{(int)notice}");
        }
    }

    private static byte FirstByte(MessageReader message) =>
        message.ReadBytes() is [var first, ..] ? first : throw new InvalidDataException("the body is empty");
}
