namespace Hexmarch.Servers;

using Kiv.Halvex.Logic;

/// <summary>
/// The namespace of shared maps. It gives a player the block size and a token for the centre's feed; it runs no rules.
/// </summary>
public sealed class SharedMapChannel(Tokens tokens) : IChannelService
{
    private const int SwitchSuccess = 3;

    public Action Connect(GameSession session, string token) =>
        () => session.Notify(GameChannel.SharedMap, CooperateEvent.OnAuth, session.GetCentreToken(tokens));

    public object?[] Receive(GameSession session, Fields request) =>
        (CooperateEvent)request.Number(0) switch
        {
            CooperateEvent.SwitchMap => [SwitchSuccess, SharedMaps.BlockSize, SharedMaps.BlockSize, 0, 0],
            CooperateEvent.RefreshAuth => [session.GetCentreToken(tokens)],
            _ => throw new Refusal("not_allowed"),
        };
}
