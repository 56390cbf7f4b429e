namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Halvex.Logic;

/// <summary>
/// The area namespace. It sends a player to the centre's area of any name, and keeps what players store at the places of
/// an area as long as the server runs.
/// </summary>
internal sealed class AreaChannel(Tokens tokens) : IChannelService
{
    private const int WorldArea = 1;
    private const int AreaMode = 1;
    private const int MostPlaces = 1000,
        LargestPlace = 64 << 10;

    private readonly Dictionary<GameSession, string> _areas = [];
    private readonly Dictionary<(string Area, string Place), (string Address, byte[] Bytes)> _content = [];

    public object?[] Receive(GameSession session, Fields request) =>
        (AreaEvent)request.Number(0) switch
        {
            AreaEvent.Join => Join(session, request.Id(1)),
            AreaEvent.Leave => [],
            AreaEvent.Load => [_content.GetValueOrDefault(PlaceOf(session, request)).Bytes],
            AreaEvent.Edit => Edit(session, PlaceOf(session, request), request.Bytes(2)),
            _ => throw new Refusal("not_allowed"),
        };

    public void Forget(GameSession session) => _areas.Remove(session);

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

    private object?[] Edit(GameSession session, (string Area, string Place) place, byte[] content)
    {
        if (place.Area.Length + place.Place.Length + content.Length > LargestPlace)
            throw new Refusal("not_allowed");
        if (_content.Count >= MostPlaces && !_content.ContainsKey(place))
        {
            _content
                .LargestOfTheLargestUsers(kept => kept.Value.Address, _ => 1, tooMuch: 1)
                .ForEach(kept => _content.Remove(kept.Key));
        }
        _content[place] = (session.Address, content);
        return [];
    }

    private (string Area, string Place) PlaceOf(GameSession session, Fields request) =>
        _areas.TryGetValue(session, out var area)
            ? (area, Convert.ToHexString(request.Bytes(1)))
            : throw new Refusal("not_allowed");
}
