namespace Hexmarch.Servers;

using System.Collections.Concurrent;
using Kiv.Halvex.Logic;

/// <summary>
/// The area namespace. It sends a player to the centre's area of any name, and keeps what players store at the places of
/// an area as long as the server runs.
/// </summary>
public sealed class AreaChannel(Tokens tokens) : IChannelService
{
    private const int WorldArea = 1;
    private const int AreaMode = 1;
    private const int MostPlaces = 10_000;

    private readonly ConcurrentDictionary<GameSession, string> _areas = [];

    /// <summary>By area and place.</summary>
    private readonly ConcurrentDictionary<(string, string), byte[]> _content = [];

    public object?[] Receive(GameSession session, Fields request) =>
        (AreaEvent)request.Number(0) switch
        {
            AreaEvent.Join => Join(session, request.Text(1)),
            AreaEvent.Leave => [],
            AreaEvent.Load => [_content.GetValueOrDefault(PlaceOf(session, request))],
            AreaEvent.Edit => Edit(PlaceOf(session, request), request.Bytes(2)),
            _ => throw new Refusal("not_allowed"),
        };

    public void Forget(GameSession session) => _areas.TryRemove(session, out _);

    private object?[] Join(GameSession session, string name)
    {
        const bool CanEdit = true;
        const bool NeedsSync = true;
        const bool KeepsLocation = false;
        _areas[session] = name;
        session.Notify(GameChannel.Area, AreaEvent.Auth, tokens.Issue(TokenKind.Centre, session.PlayerId));

        // The prefix keeps these names apart from those of game rooms.
        var configuration = Pack.Write([$"area/{name}", AreaMode]);
        session.Notify(GameChannel.Area, AreaEvent.OnJoin, WorldArea, CanEdit, NeedsSync, KeepsLocation, configuration);
        return [];
    }

    private object?[] Edit((string, string) place, byte[] content)
    {
        if (_content.Count >= MostPlaces && !_content.ContainsKey(place))
            throw new Refusal("not_allowed");
        _content[place] = content;
        return [];
    }

    private (string, string) PlaceOf(GameSession session, Fields request) =>
        _areas.TryGetValue(session, out var area)
            ? (area, Convert.ToHexString(request.Bytes(1)))
            : throw new Refusal("not_allowed");
}
