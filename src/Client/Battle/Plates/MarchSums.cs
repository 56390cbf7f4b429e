namespace Game.Scripts.Panel;

using Game.Elements;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// Troops of one side whose numbers would touch on one road show a single number, the sum, over those who march ahead.
/// </summary>
internal sealed class MarchSums
{
    /// <summary>Seconds between two looks at the troops. Each number that changes is painted anew, and a crowd has many.</summary>
    private const float Interval = 0.25f,
        IntervalInCrowd = 1;

    /// <summary>Canvas units by which troops must fall behind before they show a number of their own again.</summary>
    private const float Loyalty = 8;

    // Kept, as there may be thousands of troops: a look at them leaves no garbage.
    private readonly List<Marching> _marching = [];
    private readonly List<(UnitPanel Plate, int Company)> _numbered = [];
    private float _nextLook;

    /// <param name="Column">the same for all troops of one side that march on one road in one direction</param>
    /// <param name="Left">cells to the end of the road</param>
    private readonly record struct Marching(long Column, float Left, UnitElement Unit);

    public void Arrange()
    {
        _nextLook -= Stage.Clock.RealDelta;
        if (_nextLook > 0)
            return;
        _nextLook = UnitPanel.IsCrowd ? IntervalInCrowd : Interval;

        _marching.Clear();
        foreach (var unit in BigGameService.single.Units)
        {
            if (unit.Panel is null)
                continue;
            if (IsCountable(unit) && unit.State.Move.Positions is [var start, .., var end])
                _marching.Add(new(ColumnOf(unit, start, end), HexCube.Distance(unit.Offset, end), unit));
            else
                unit.Panel.CountAlone();
        }
        _marching.Sort(static (one, other) => Order(one, other));
        for (var i = 0; i < _marching.Count; i++)
        {
            if (i > 0 && _marching[i].Column != _marching[i - 1].Column)
                ShowSums();
            Count(_marching[i].Unit);
        }
        ShowSums();
    }

    private static bool IsCountable(UnitElement unit) =>
        unit.State is { Category: UnitState.Troops, IsBoss: false } && unit.ShowHealth() && !unit.willDestroy;

    private static long ColumnOf(UnitElement unit, Vector2Int start, Vector2Int end)
    {
        long column = unit.State.IdentityNumber;
        foreach (var part in (ReadOnlySpan<int>)[start.X, start.Y, end.X, end.Y])
            column = (column << 14) | (uint)(part & 0x3fff);
        return column;
    }

    /// <summary>The first in a column comes first. Of troops on one cell it is always the same.</summary>
    private static int Order(in Marching one, in Marching other)
    {
        if (one.Column != other.Column)
            return one.Column.CompareTo(other.Column);
        return one.Left != other.Left
            ? one.Left.CompareTo(other.Left)
            : string.CompareOrdinal(one.Unit.State.Id, other.Unit.State.Id);
    }

    private void Count(UnitElement unit)
    {
        var plate = unit.Panel!;
        var home = plate.Home.Shrunk(plate.IsCounted ? -Loyalty : 0);
        for (var i = 0; i < _numbered.Count; i++)
        {
            var (ahead, company) = _numbered[i];
            if (!ahead.Home.Overlaps(home))
                continue;
            _numbered[i] = (ahead, company + unit.State.Health);
            plate.IsCounted = true;
            return;
        }
        plate.IsCounted = false;
        _numbered.Add((plate, 0));
    }

    private void ShowSums()
    {
        foreach (var (plate, company) in _numbered)
            plate.Company = company;
        _numbered.Clear();
    }
}
