namespace Game;

using Core.Defines;
using Game.Basics;
using Kiv;

/// <summary>
/// The four end rules, which decide whether a side is still playing, has won or has lost. They change nothing; the
/// match core calls them and ends the match.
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

        return LogResult("CheckEndByFinish", GamePlayer.Status.Finish);
    }

    /// <summary>The match ends when the base is lost, and the score is the result.</summary>
    public GamePlayer.Status CheckEndByScore(GamePlayer? player)
    {
        if (player is null)
            return GamePlayer.Status.None;
        if (!player.live)
            return map!.Type == DefineType.MatchMap ? GamePlayer.Status.Fail : GamePlayer.Status.Finish;
        if (player.baseBuild is not { } home || home.GetIdentity() == player.GetIdentity())
            return GamePlayer.Status.Playing;
        return LogResult("CheckEndByScore", GamePlayer.Status.Finish);
    }

    /// <summary>The target must be taken, or every enemy (or boss) beaten, before the time is up.</summary>
    public GamePlayer.Status CheckEndByTime(GamePlayer? player)
    {
        if (player is null)
            return GamePlayer.Status.None;
        if (!player.live || map!.TimeOut >= 1 && GameTime > map.TimeOut)
            return LogResult("CheckEndByTime", GamePlayer.Status.Fail);
        // Whoever has no enemy left has won, also if rebels hold the target by then.
        var enemiesLeft = boss ? bossNumber : player.targetNumber;
        if (enemiesLeft <= 0)
            return LogResult("CheckEndByTime", GamePlayer.Status.Success);
        // A target that became neutral (its owner was eliminated elsewhere) decides nothing.
        var holder = targetBuild?.GetIdentity() ?? 0;
        if (boss || holder == 0 || holder == targetIdentity)
            return GamePlayer.Status.Playing;
        var status = HasTaken(player, targetBuild!) ? GamePlayer.Status.Success : GamePlayer.Status.Fail;
        return LogResult("CheckEndByTime", status);
    }

    private bool HasTaken(GamePlayer player, GameBuild target)
    {
        if (!player.IsEnemy(targetIdentity, targetGroup))
            return false;
        return target.GetGroup() >= 1
            ? target.GetGroup() == player.GetGroup()
            : target.GetIdentity() == player.GetIdentity();
    }

    /// <summary>
    /// When the time is up, the sides with the most buildings win. A team's buildings count together, but the maximum
    /// is taken over single sides.
    /// </summary>
    public GamePlayer.Status CheckEndByCountdown(GamePlayer? player)
    {
        if (player is null)
            return GamePlayer.Status.None;
        if (!player.live)
            return LogResult("CheckEndByCountdown: player dead", GamePlayer.Status.Fail);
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
            ? LogResult($"CheckEndByCountdown: lose with {own} builds (max={most})", GamePlayer.Status.Fail)
            : LogResult($"CheckEndByCountdown: win with {own} builds", GamePlayer.Status.Success);
    }

    private static GamePlayer.Status LogResult(string rule, GamePlayer.Status status)
    {
        LogTools.Process(rule);
        return status;
    }
}
