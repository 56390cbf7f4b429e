namespace Hexmarch.Tests;

using System.Reflection;
using global::Core.Defines;
using global::Game.Basics;

/// <summary>
/// A view that counts where troops are created and where they are lost. Moves between a building and the road count as
/// neither.
/// </summary>
public class Ledger : DispatchProxy
{
    private Match _match = null!;
    private long _start;

    public long Made { get; private set; }
    public long Lost { get; private set; }
    public long Alive =>
        _match.Logic.UnitList.Where(IsTroop).Sum(unit => (long)unit.BattleProp.Health)
        + _match.Logic.BuildList.Sum(build => (long)build.BattleProp.Health + build.BattleProp.GroupHealth.Total());
    public long Missing => _start + Made - Lost - Alive;

    public static Ledger Of(Match match)
    {
        var view = Create<CoreMapHandle, Ledger>();
        var ledger = (Ledger)(object)view;
        ledger._match = match;
        ledger._start = ledger.Alive;
        match.Logic.SetTransfer(view);
        return ledger;
    }

    protected override object? Invoke(MethodInfo? method, object?[]? args)
    {
        switch (method!.Name, args![0], args.ElementAtOrDefault(1))
        {
            case ("CreateUnit", GameUnit unit, _)
                when IsTroop(unit) && (unit.BuildInstance is not null || unit.Template is not null):
                Made += unit.BattleProp.Health;
                break;
            case ("DestroyUnit", GameUnit { UnitCategory: 0 } unit, _):
                Lost += unit.BattleProp.Health;
                break;
            case (
                _,
                GameBuild
                    or GameUnit { UnitCategory: 0 },
                EventMessage { Content: ChangeMessage { Change: var change } }
            ):
                if (change.type == ChangeType.SubHealth)
                    Lost += change.value;
                if (change.type == ChangeType.AddHealth)
                    Made += change.value;
                break;
            case ("UpdateBuild", GameBuild build, UpdateResult report)
                when report.GetOldField("health") is int before && before < build.BattleProp.Health:
                if (!_match.Logic.Get(build.GetPosition())!.units.Exists(HasArrived))
                    Made += build.BattleProp.Health - before;
                break;
        }
        return null;
    }

    private static bool IsTroop(GameUnit unit) => unit is { live: true, UnitCategory: 0 };

    private static bool HasArrived(GameUnit unit) =>
        IsTroop(unit) && unit.MoveProp is { progress: 1, index: > 0 } move && move.index == move.Positions.Length - 1;
}
