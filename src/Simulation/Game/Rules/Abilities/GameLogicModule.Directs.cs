namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;

/// <summary>Which of its directs a thing uses at which moment of its life.</summary>
public partial class GameLogicModule
{
    /// <summary>The moments. A direct's row names those at which it acts, one bit each.</summary>
    public enum HandleTime
    {
        Create,
        Arrive,
        Touch,
        Auto,
        Reach,
        Attack,
        Win,
        Lose,
        Step,
    }

    public List<DirectDefine> GetHandleDirect(HandleTime handleTime, OwnedObject thing) =>
        GetHandleDirect(handleTime, thing.AbilityProp.DirectIds);

    public List<DirectDefine> GetHandleDirect(HandleTime handleTime, int[]? ids) =>
        ids is not { Length: > 0 }
            ? []
            : DirectDefine.Choose(_gameDefineModule, ids, direct => Applies(direct, handleTime));

    private static bool Applies(DirectDefine direct, HandleTime moment)
    {
        var named = (direct.TransmitSetting?.TriggerAction >> (int)moment & 1) == 1;
        return moment switch
        {
            HandleTime.Attack => direct.Mode == DirectMode.Main || named && direct.Mode == DirectMode.Transmit,
            HandleTime.Auto => named && direct.Mode == DirectMode.Release,
            HandleTime.Win or HandleTime.Lose or HandleTime.Step => named && direct.Mode == DirectMode.Transmit,
            HandleTime.Create or HandleTime.Arrive or HandleTime.Touch or HandleTime.Reach => named
                && direct.Mode is DirectMode.Release or DirectMode.Transmit,
            _ => false,
        };
    }

    public void ExecuteDirect(HandleTime handleTime, OwnedObject thing, CoreData? param) =>
        ExecuteDirect(handleTime, thing.AbilityProp.DirectIds, thing, param);

    public void ExecuteDirect(HandleTime handleTime, int[]? ids, CoreData data, CoreData? param) =>
        ExecuteDirectList(GetHandleDirect(handleTime, ids), data, param, null);

    /// <summary>A player uses a skill or an item: it comes from his base.</summary>
    public void ExecuteDirect(int pid, int id, byte dataType, object? param) =>
        _centerModule.ExecuteDirect(GetPlayer(pid)?.baseBuild, id, dataType, param);

    public void ExecuteDirectList(
        List<DirectDefine> directs,
        CoreData data,
        CoreData? param,
        IReadOnlyList<CoreData>? targets
    )
    {
        foreach (var direct in directs)
            _centerModule.ExecuteDirect(direct, data, param, targets);
    }

    /// <summary>
    /// A machine or hero uses a direct on all that it reaches. Buildings that this empties are damaged.
    /// </summary>
    public void HandleDirectUnit(GameUnit unit, DirectDefine direct)
    {
        if (!_centerModule.CanExecuteDirect(direct, unit))
            return;
        var targets = FindTargets(unit, unit.GetPosition(), direct);
        var manned = targets.OfType<GameBuild>().Where(build => build.BattleProp.Health >= 1).Distinct().ToArray();
        _centerModule.ExecuteDirect(direct, unit, null, targets);
        foreach (var build in manned)
        {
            if (build.BattleProp.Health == 0)
                DamageBuild(unit, build);
        }
    }

    public void DamageBuild(GameUnit unit, GameBuild build)
    {
        build.status = GameBuildStatus.Damage;
        MessageBuild(build, Say(MessageEvent.Damage));
    }
}
