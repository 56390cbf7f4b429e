namespace Hexmarch.Servers;

/// <summary>
/// The namespace of shared maps. It gives a player the block size and a token for the centre's feed; it runs no rules.
/// </summary>
public sealed class SharedMapChannel(Tokens tokens) : IChannelService
{
    private const int SwitchSuccess = 3;

    private enum MapEvent
    {
        SwitchMap = 2,
        RefreshAuth = 18,
        OnAuth = 122,
    }

    public Action Connect(GameSession session, string token) =>
        () => session.Notify(GameChannel.SharedMap, MapEvent.OnAuth, NewToken(session));

    public object?[] Receive(GameSession session, Fields request) =>
        (MapEvent)request.Number(0) switch
        {
            MapEvent.SwitchMap => [SwitchSuccess, SharedMaps.BlockSize, SharedMaps.BlockSize, 0, 0],
            MapEvent.RefreshAuth => [NewToken(session)],
            _ => throw new Refusal("not_allowed"),
        };

    private string NewToken(GameSession session) => tokens.Issue(TokenKind.Centre, session.PlayerId);
}
