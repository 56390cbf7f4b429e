namespace Hexmarch.Tests;

using Hexmarch.Servers;
using Kiv.Halvex.Logic;

/// <summary>
/// The namespace of shared maps. It gives a player the block size and a token for the centre's feed; it runs no rules.
/// </summary>
internal sealed class SharedMapChannel(Tokens tokens) : IChannelService
{
    private const int SwitchSuccess = 3;

    public Action Connect(GameSession session, string token) =>
        () =>
            session.Notify(
                GameChannel.SharedMap,
                CooperateEvent.OnAuth,
                tokens.Issue(TokenKind.Centre, session.PlayerId)
            );

    public object?[] Receive(GameSession session, Fields request) =>
        (CooperateEvent)request.Number(0) switch
        {
            CooperateEvent.SwitchMap => [SwitchSuccess, SharedMaps.BlockSize, SharedMaps.BlockSize, 0, 0],
            CooperateEvent.RefreshAuth => [tokens.Issue(TokenKind.Centre, session.PlayerId)],
            _ => throw new Refusal("not_allowed"),
        };
}
