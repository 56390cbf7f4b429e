namespace Hexmarch.Servers;

using Kiv.Halvex.Logic;

/// <summary>
/// The area namespace. It sends a player to the centre's area of any name; areas have no content to load or edit.
/// </summary>
public sealed class AreaChannel(Tokens tokens) : IChannelService
{
    private const int WorldArea = 1;
    private const int AreaMode = 1;

    public object?[] Receive(GameSession session, Fields request) =>
        (AreaEvent)request.Number(0) switch
        {
            AreaEvent.Join => Join(session, request.Text(1)),
            AreaEvent.Leave => [],
            _ => throw new Refusal("not_allowed"),
        };

    private object?[] Join(GameSession session, string name)
    {
        const bool CanEdit = false;
        const bool NeedsSync = true;
        const bool KeepsLocation = false;
        session.Notify(GameChannel.Area, AreaEvent.Auth, tokens.Issue(TokenKind.Centre, session.PlayerId));

        // The prefix keeps these names apart from those of game rooms.
        var configuration = Pack.Write([$"area/{name}", AreaMode]);
        session.Notify(GameChannel.Area, AreaEvent.OnJoin, WorldArea, CanEdit, NeedsSync, KeepsLocation, configuration);
        return [];
    }
}
