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
    /// <summary>Seconds between two looks at the troops.</summary>
    private const float Interval = 0.25f;

    /// <summary>Canvas units by which troops must fall behind before they show a number of their own again.</summary>
    private const float Loyalty = 8;

    private readonly Dictionary<Column, List<UnitElement>> _columns = [];
    private readonly List<(UnitPanel Plate, int Company)> _numbered = [];
    private float _nextLook;

    /// <summary>The troops of one side that march on one road, in one direction.</summary>
    private readonly record struct Column(int Identity, Vector2Int Start, Vector2Int End);

    public void Arrange()
    {
        _nextLook -= Stage.Clock.RealDelta;
        if (_nextLook > 0)
            return;
        _nextLook = Interval;

        foreach (var column in _columns.Values)
            column.Clear();
        foreach (var unit in BigGameService.single.Units)
        {
            if (ColumnOf(unit) is { } key)
                ListOf(key).Add(unit);
            else
                unit.Panel?.CountAlone();
        }
        foreach (var (key, column) in _columns)
        {
            if (column.Count == 0)
                _columns.Remove(key);
            else
                Count(column, key.End);
        }
    }

    private static Column? ColumnOf(UnitElement unit) =>
        unit
            is {
                Panel: not null,
                State: { Category: UnitState.Troops, Move.Positions: [var start, .., var end] } state
            }
        && unit.ShowHealth()
        && !state.IsBoss
        && !unit.willDestroy
            ? new(state.IdentityNumber, start, end)
            : null;

    private List<UnitElement> ListOf(Column key)
    {
        if (!_columns.TryGetValue(key, out var list))
            _columns.Add(key, list = []);
        return list;
    }

    private void Count(List<UnitElement> column, Vector2Int end)
    {
        _numbered.Clear();
        foreach (var unit in column.OrderBy(unit => HexCube.Distance(unit.Offset, end)))
        {
            var plate = unit.Panel!;
            var home = plate.Home.Shrunk(plate.IsCounted ? -Loyalty : 0);
            var ahead = _numbered.FindIndex(other => other.Plate.Home.Overlaps(home));
            plate.IsCounted = ahead >= 0;
            if (ahead >= 0)
                _numbered[ahead] = _numbered[ahead] with { Company = _numbered[ahead].Company + unit.State.Health };
            else
                _numbered.Add((plate, 0));
        }
        foreach (var (plate, company) in _numbered)
            plate.Company = company;
    }
}
