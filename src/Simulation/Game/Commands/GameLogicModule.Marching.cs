namespace Game;

using Core.Defines;
using Game.Basics;
using Hexmarch;
using Kiv;

/// <summary>Players send troops, once or by a standing order, and give up.</summary>
public partial class GameLogicModule
{
    private void MoreMoveAction(GamePlayer player, GameBuild[] from, GameBuild to, float share)
    {
        foreach (var build in from)
            GoTo(player.account, build, to, share, null);
    }

    private void MoreMoveByPathAction(GamePlayer player, GameBuild[] from, GameBuild to, float share, Vector2Int[] path)
    {
        foreach (var (build, way) in AlongPath(from, path))
            GoTo(player.account, build, to, share, way);
    }

    private void AutoMoreMoveAction(GamePlayer player, GameBuild[] from, GameBuild to, string type, int value)
    {
        foreach (var build in from)
            AutoGoTo(player.id, build.GetPosition(), to.GetPosition(), type, value, null);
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
        foreach (var (build, way) in AlongPath(from, path))
            AutoGoTo(player.id, build.GetPosition(), to.GetPosition(), type, value, way);
    }

    /// <summary>
    /// Each building joins the drawn path where it stands on it. They are named in the order in which the path passes
    /// them.
    /// </summary>
    private static IEnumerable<(GameBuild Build, Vector2Int[] Way)> AlongPath(GameBuild[] from, Vector2Int[] path)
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

    /// <summary>Whatever is worth an attack: what belongs to nobody, else the map's target, else an enemy.</summary>
    private void AttackTargetAction(GamePlayer player, GameBuild from, float share)
    {
        if ((FindEmptyBuild(player.account) ?? targetBuild ?? FindEnemyBuild(player.account)) is { } target)
            GoTo(player.account, from, target, share, null);
    }

    /// <summary>Changes when the order sends; where to stays, and may still be open.</summary>
    private void SetAutoAction(GamePlayer player, GameBuild build, string type, int value)
    {
        if (build.Account is { } owner && player.account.IsEnemy(owner))
            return;
        if (!build.autoMaps.TryGetValue(player.id, out var order))
            build.autoMaps.Add(player.id, order = new());
        order.autoValue = value;
        SetOrderType(order, type);
        UpdateBuild(build, Changed(DefineType.AutoTarget, null));
    }

    private void CancelAutoAction(GamePlayer player, GameBuild build)
    {
        if (build.Account is { } owner && player.account.IsEnemy(owner))
            return;
        if (build.autoMaps.Remove(player.id))
            UpdateBuild(build, Changed(DefineType.AutoTarget, null));
    }

    private void GiveUpAction(GamePlayer player)
    {
        LogTools.Action("GameLogicModule GiveUpAction, pid: {0}", [player.id]);
        StopPlayer(player);
    }
}
