namespace Game;

using Core.Defines;
using Game.Basics;
using Kiv;

/// <summary>
/// Has a side won, lost or finished? Each map has one of four rules. The match core asks; nothing ends by itself.
/// </summary>
public partial class GameLogicModule
{
    public GamePlayer.Status CheckPlayer(int id) => CheckPlayer(GetPlayer(id));

    public GamePlayer.Status CheckPlayer(GamePlayer? player) =>
        map?.EndType switch
        {
            "finish" => CheckEndByFinish(player),
            "score" => CheckEndByScore(player),
            "time" => CheckEndByTime(player),
            "countdown" => CheckEndByCountdown(player),
            _ => GamePlayer.Status.None,
        };

    /// <summary>Every building must be the player's.</summary>
    public GamePlayer.Status CheckEndByFinish(GamePlayer? player)
    {
        if (player is null)
            return GamePlayer.Status.None;
        if (!player.live)
            return GamePlayer.Status.Fail;
        foreach (var build in bList)
        {
            if (build.GetIdentity() != player.GetIdentity())
                return GamePlayer.Status.Playing;
        }

        return Answer("CheckEndByFinish", GamePlayer.Status.Finish);
    }

    /// <summary>It ends with the loss of the base; the score tells how well it went.</summary>
    public GamePlayer.Status CheckEndByScore(GamePlayer? player)
    {
        if (player is null)
            return GamePlayer.Status.None;
        if (!player.live)
            return map!.Type == DefineType.MatchMap ? GamePlayer.Status.Fail : GamePlayer.Status.Finish;
        if (player.baseBuild is not { } home || home.GetIdentity() == player.GetIdentity())
            return GamePlayer.Status.Playing;
        return Answer("CheckEndByScore", GamePlayer.Status.Finish);
    }

    /// <summary>The target must be taken, or every enemy (or boss) beaten, before the time is up.</summary>
    public GamePlayer.Status CheckEndByTime(GamePlayer? player)
    {
        if (player is null)
            return GamePlayer.Status.None;
        if (!player.live || map!.TimeOut >= 1 && GameTime > map.TimeOut)
            return Answer("CheckEndByTime", GamePlayer.Status.Fail);
        // A target that has come to belong to nobody, as when its side is beaten elsewhere, decides nothing.
        if (
            !boss
            && targetBuild is { } target
            && target.GetIdentity() is not 0 and var holder
            && holder != targetIdenity
        )
        {
            return Answer(
                "CheckEndByTime",
                HasTaken(player, target) ? GamePlayer.Status.Success : GamePlayer.Status.Fail
            );
        }

        if ((boss ? bossNumber : player.targetNumber) > 0)
            return GamePlayer.Status.Playing;
        return Answer("CheckEndByTime", GamePlayer.Status.Success);
    }

    private bool HasTaken(GamePlayer player, GameBuild target) =>
        player.IsEnemy(targetIdenity, targetGroup)
        && (
            target.GetGroup() >= 1
                ? target.GetGroup() == player.GetGroup()
                : target.GetIdentity() == player.GetIdentity()
        );

    /// <summary>
    /// When the time is up, whoever has most buildings wins; several may. A team counts together, but is measured
    /// against single sides.
    /// </summary>
    public GamePlayer.Status CheckEndByCountdown(GamePlayer? player)
    {
        if (player is null)
            return GamePlayer.Status.None;
        if (!player.live)
            return Answer("CheckEndByCountdown: player dead", GamePlayer.Status.Fail);
        if (map!.TimeOut < 1 || GameTime < map.TimeOut)
            return GamePlayer.Status.Playing;
        LogTools.Process("CheckEndByCountdown: timeout reached");

        var standing = bList.Where(build => build.status != GameBuildStatus.Destroy).ToList();
        var most = standing
            .Where(build => build.GetIdentity() >= 1)
            .CountBy(build => build.GetIdentity())
            .Select(side => side.Value)
            .DefaultIfEmpty()
            .Max();
        var own = standing.Count(build =>
            player.GetGroup() < 1 ? build.GetIdentity() == player.GetIdentity() : build.GetGroup() == player.GetGroup()
        );
        return own < most || own < 1
            ? Answer($"CheckEndByCountdown: lose with {own} builds (max={most})", GamePlayer.Status.Fail)
            : Answer($"CheckEndByCountdown: win with {own} builds", GamePlayer.Status.Success);
    }

    private static GamePlayer.Status Answer(string rule, GamePlayer.Status status)
    {
        LogTools.Process(rule);
        return status;
    }
}
