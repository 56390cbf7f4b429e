namespace Kiv.Halvex.Network;

using MessagePack;
using MessagePack.Formatters;
using MessagePack.Resolvers;

/// <summary>
/// The formatters of all wire records. They are generated together on first use, so that no message in the middle of a
/// match waits for its formatter.
/// </summary>
public sealed class GeneratedResolver : IFormatterResolver
{
    public static readonly GeneratedResolver Instance = new();

    private readonly Dictionary<Type, object?> _formatters = [];

    private GeneratedResolver()
    {
        Add<DataType>();
        Add<AppPacket>();
        Add<ShutdownPacket>();
        Add<NsData>();
        Add<NsData[]>();
        Add<P2PPacket>();
        Add<RoomMessage>();
        Add<RoomInfo>();
        Add<RoomInfo[]>();
        Add<VorlanCreateRoomRequest>();
        Add<LockedJoinRequest>();
        Add<RoomListResponse>();
        Add<FrameData>();
        Add<FrameData[]>();
        Add<SyncFrameRequest>();
        Add<SyncFrameResponse>();
        Add<FrameAckRequest>();
        Add<SeatGrant>();
        Add<Dictionary<byte, object>>();
        Add<Dictionary<string, object>>();
        Add<List<object>>();
        Add<List<object[]>>();
        Add<object[]>();
    }

    public IMessagePackFormatter<T>? GetFormatter<T>() => (IMessagePackFormatter<T>?)GetFormatter(typeof(T));

    public object? GetFormatter(Type type) => _formatters.GetValueOrDefault(type);

    private void Add<T>() => _formatters[typeof(T)] = StandardResolver.Instance.GetFormatter<T>();
}
