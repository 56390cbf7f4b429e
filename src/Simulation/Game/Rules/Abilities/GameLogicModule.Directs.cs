namespace Game;

using Core.Basics;
using Core.Defines;
using Game.Basics;

/// <summary>Selects and executes the directs that apply to an object at each trigger.</summary>
public partial class GameLogicModule
{
    /// <summary>The triggers. A direct's row has one bit for each.</summary>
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

    public List<DirectDefine> GetHandleDirect(HandleTime handleTime, OwnedObject obj) =>
        GetHandleDirect(handleTime, obj.AbilityProp.DirectIds);

    public List<DirectDefine> GetHandleDirect(HandleTime handleTime, int[]? ids) =>
        ids is not { Length: > 0 }
            ? []
            : DirectDefine.Choose(_gameDefineModule, ids, direct => ActsAt(direct, handleTime));

    /// <summary>A direct's row must name the trigger, and its mode must answer to it.</summary>
    public static bool ActsAt(DirectDefine direct, HandleTime trigger)
    {
        var isNamed = (direct.TransmitSetting?.TriggerAction >> (int)trigger & 1) == 1;
        return trigger switch
        {
            HandleTime.Attack => direct.Mode == DirectMode.Main || isNamed && direct.Mode == DirectMode.Transmit,
            HandleTime.Auto => isNamed && direct.Mode == DirectMode.Release,
            HandleTime.Win or HandleTime.Lose or HandleTime.Step => isNamed && direct.Mode == DirectMode.Transmit,
            _ => isNamed && direct.Mode is (DirectMode.Release or DirectMode.Transmit),
        };
    }

    public void ExecuteDirect(HandleTime handleTime, OwnedObject obj, CoreData? param) =>
        ExecuteDirect(handleTime, obj.AbilityProp.DirectIds, obj, param);

    public void ExecuteDirect(HandleTime handleTime, int[]? ids, CoreData data, CoreData? param) =>
        ExecuteDirectList(GetHandleDirect(handleTime, ids), data, param, null);

    /// <summary>Executes a player's skill or item, with the side's base as its source.</summary>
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
    /// Executes an automatic direct of a machine or hero on all targets in range. Buildings that it empties become
    /// damaged.
    /// </summary>
    public void HandleDirectUnit(GameUnit unit, DirectDefine direct)
    {
        if (!_centerModule.CanExecuteDirect(direct, unit))
            return;
        var targets = FindTargets(unit, unit.GetPosition(), direct);
        var garrisoned = targets.OfType<GameBuild>().Where(build => build.BattleProp.Health >= 1).Distinct().ToArray();
        _centerModule.ExecuteDirect(direct, unit, null, targets);
        foreach (var build in garrisoned)
        {
            if (build.BattleProp.Health == 0)
                DamageBuild(unit, build);
        }
    }

    public void DamageBuild(GameUnit unit, GameBuild build)
    {
        build.status = GameBuildStatus.Damage;
        MessageBuild(build, NewMessage(MessageEvent.Damage));
    }
}
