/*
 * Turns the match's players into JSON, one object each, read between frames so that no frame is
 * played meanwhile.
 */
namespace Kiv;

using Game;
using Game.Basics;
using Game.Defines;
using global::Core.Defines;
using Hexmarch;

/// <summary>The sides of the match as the screens list them.</summary>
public sealed partial class PlayerService
{
    /// <summary>
    /// Null without a GameModule, because BetweenFrames then never runs the lambda.
    /// </summary>
    public Json? GetFormattedPlayerList() =>
        BetweenFrames(() => Json.List(GameLogicModule!.PlayerList.Select(Describe)));

    /// <summary>
    /// Uses _core unchecked, so call it only inside BetweenFrames, which needs a core to run
    /// anything.
    /// </summary>
    private Json Describe(GamePlayer player)
    {
        // A missing MapConfig counts as no team mode.
        var teamMode = GameCoreManager.single.MapConfig?.TeamMode == true;
        var group = player.GetGroup();
        var identity = (Identity)Global.GetIdentity(player.GetIdentity());
        // Group 2 in team mode gets OfTeam(2); group 0, or any group outside team mode, is
        // coloured by identity and relation.
        var colour =
            teamMode && group >= 1
                ? SideLook.OfTeam(group)
                : SideLook.Colour(identity, Global.GetRelation(player.account));
        // A player with an empty userId is never isSelf, even if the core's UserId is empty too.
        return Json.Object()
            .With("identity", player.GetIdentity())
            .With("group", group)
            .With("groupName", group >= 1 ? GameCoreManager.single.GameDefineModule!.GetGroupName(group) : "")
            .With("userId", player.userId)
            .With("name", player.name)
            .With("avatar", player.avatar)
            .With("title", player.title)
            .With("trophy", player.trophy)
            .With("characterId", player.account.characterId)
            .With("isUser", player.IsUser())
            .With("isSelf", player.userId.Length > 0 && player.userId == _core!.UserId)
            .With("buildCount", player.buildList.Count)
            .With("live", player.live)
            .With("teamMode", teamMode)
            .With("colorR", colour.R)
            .With("colorG", colour.G)
            .With("colorB", colour.B);
    }
}
