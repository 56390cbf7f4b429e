namespace Hexmarch.Tests;

using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using MatchType = Kiv.Halvex.Network.MatchType;

/// <summary>
/// Client and development servers share these enumerations, so a member inserted in the middle would change the protocol
/// without failing any other test.
/// </summary>
public class MessageCodeTests
{
    [Theory]
    [InlineData(VorlanType.Shutdown, 10)]
    [InlineData(ChatEvent.Publish, 3)]
    [InlineData(MatchType.MatchFailed, 5)]
    [InlineData(SyncEvent.Time, 8)]
    [InlineData(SettingType.Bucket, 5)]
    [InlineData(ApplyType.Belong, 2)]
    [InlineData(AssignType.Observe, 2)]
    [InlineData(ChessEvent.OnSwitchMode, 8)]
    [InlineData(ChessNotice.OnSingleNode, 6)]
    [InlineData(DravinType.Protocol, 7)]
    [InlineData(DataType.Protocol, 5)]
    [InlineData(AuthEvent.Country, 20)]
    [InlineData(AuthEvent.ConfirmedFriend, 127)]
    [InlineData(AreaEvent.OnJoin, 6)]
    [InlineData(RoomEvent.Process, 6)]
    [InlineData(RoomEvent.Info, 127)]
    [InlineData(SceneEvent.LeaderboardNumber, 4)]
    [InlineData(SceneEvent.TeamInvite, 127)]
    [InlineData(TeamEvent.LeaveLobby, 6)]
    [InlineData(CooperateEvent.RefreshAuth, 18)]
    [InlineData(CooperateEvent.OnAuth, 122)]
    public void ALateMemberKeepsItsNumberOnTheWire(Enum code, int number) =>
        Assert.Equal(number, Convert.ToInt32(code));
}
