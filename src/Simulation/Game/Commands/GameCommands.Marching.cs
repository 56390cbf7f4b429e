namespace Game;

using Core.Defines;
using Game.Basics;
using Hexmarch;
using Kiv;
using static Game.GameLogicModule;

/// <summary>Commands that send troops, set standing orders and give up.</summary>
public sealed partial class GameCommands
{
    private void MoreMoveAction(GamePlayer player, GameBuild[] from, GameBuild to, float share)
    {
        foreach (var build in from)
            rules.GoTo(player.account, build, to, share, null);
    }

    private string AllMoveAction(GamePlayer player, GameBuild to, float share)
    {
        // It plans a way for every army: dozens in one frame, from a changed client, would keep all players waiting.
        if (player.lastAllMoveTime == rules.GameTime)
            return Refused;
        player.lastAllMoveTime = rules.GameTime;
        MoreMoveAction(player, [.. player.buildList], to, share);
        return "";
    }

    private void MoreMoveByPathAction(GamePlayer player, GameBuild[] from, GameBuild to, float share, Vector2Int[] path)
    {
        foreach (var (build, route) in AlongPath(from, path))
            rules.GoTo(player.account, build, to, share, route);
    }

    private void AutoMoreMoveAction(GamePlayer player, GameBuild[] from, GameBuild to, string type, int value)
    {
        foreach (var build in from)
            rules.AutoGoTo(player.id, build.GetPosition(), to.GetPosition(), type, value, null);
    }

    private void AutoMoreMoveByPathAction(
        GamePlayer player,
        GameBuild[] from,
        GameBuild to,
        string type,
        int value,
        Vector2Int[] path
    )
    {
        foreach (var (build, route) in AlongPath(from, path))
            rules.AutoGoTo(player.id, build.GetPosition(), to.GetPosition(), type, value, route);
    }

    /// <summary>
    /// Pairs each source building with the rest of the drawn path from its cell. The sources must be in path order.
    /// </summary>
    private static IEnumerable<(GameBuild Build, Vector2Int[] Route)> AlongPath(GameBuild[] from, Vector2Int[] path)
    {
        var passed = 0;
        foreach (var build in from)
        {
            passed = Array.IndexOf(path, build.GetPosition(), passed);
            if (passed < 0)
                throw new ArgumentException($"the path does not lead on to {build.IdProp.Id}");
            yield return (build, path[passed..]);
        }
    }

    /// <summary>Attacks a neutral building if there is one, else the map's target, else an enemy building.</summary>
    private void AttackTargetAction(GamePlayer player, GameBuild from, float share)
    {
        var target = rules.FindEmptyBuild(player.account) ?? rules.TargetBuild ?? rules.FindEnemyBuild(player.account);
        if (target is not null)
            rules.GoTo(player.account, from, target, share, null);
    }

    /// <summary>Sets the trigger of a standing order. Its target is unchanged and may still be unset.</summary>
    private void SetAutoAction(GamePlayer player, GameBuild build, string type, int value)
    {
        if (build.Account is { } owner && player.account.IsEnemy(owner))
            return;
        var order = GetOrAddOrder(build, player.id);
        order.autoValue = value;
        SetOrderType(order, type);
        rules.UpdateBuild(build, Changed(DefineType.AutoTarget, null));
    }

    private void CancelAutoAction(GamePlayer player, GameBuild build)
    {
        if (build.Account is { } owner && player.account.IsEnemy(owner))
            return;
        if (build.autoMaps.Remove(player.id))
            rules.UpdateBuild(build, Changed(DefineType.AutoTarget, null));
    }

    /// <param name="hasLeft">the master gives up for a player who is gone</param>
    private void GiveUpAction(GamePlayer player, bool hasLeft)
    {
        LogTools.Action("GameLogicModule GiveUpAction, pid: {0}", [player.id]);
        if (player.live)
            rules.notice?.Invoke(new MatchNotice.Surrender(player, hasLeft));
        rules.StopPlayer(player);
    }
}
