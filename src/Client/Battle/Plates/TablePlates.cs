namespace Game.Scripts.Panel;

using Game.Elements;
using global::Core.Defines;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// Lets the plates of buildings give way to one another in the table view. Where they stand close, the less important ones
/// shrink to their number, and on the very largest own maps to a dot.
/// </summary>
internal sealed class TablePlates
{
    /// <summary>Seconds between two looks at the plates: each compares them all with one another.</summary>
    private const float Interval = 0.2f;

    /// <summary>The part of all plates from which on the others shrink with them.</summary>
    private const float MostSmall = 0.35f;

    /// <summary>Canvas units that two numbers may share: a dot would say less than a number with a covered rim.</summary>
    private const float Tolerance = 6;

    private readonly List<BuildPanel> _plates = [];
    private float _nextLook;

    public void Arrange()
    {
        _nextLook -= Stage.Clock.RealDelta;
        if (_nextLook > 0)
            return;
        _nextLook = Interval;

        _plates.Clear();
        _plates.AddRange(BigGameService.single.Builds.OrderBy(Rank).Select(build => build.Panel).OfType<BuildPanel>());
        var details = new PlateDetail[_plates.Count];
        for (var i = 0; i < details.Length; i++)
        {
            var isHidden = Covers(i, PlateDetail.Number, details, others: i, Tolerance);
            details[i] = isHidden ? PlateDetail.Dot : PlateDetail.Number;
        }
        for (var i = 0; i < details.Length; i++)
        {
            if (details[i] == PlateDetail.Number && !Covers(i, PlateDetail.All, details, others: details.Length))
                details[i] = PlateDetail.All;
        }
        // A few small ones look like a crowded place, many among large ones like disorder.
        var isCrowded = details.Count(detail => detail != PlateDetail.All) > details.Length * MostSmall;
        if (isCrowded)
            details.AsSpan().Replace(PlateDetail.All, PlateDetail.Number);
        for (var i = 0; i < details.Length; i++)
            _plates[i].SetDetail(details[i]);
        foreach (var unit in BigGameService.single.Units)
            unit.Panel?.ShowBar(!isCrowded);
    }

    /// <summary>The lower, the more important.</summary>
    private static int Rank(BuildElement build)
    {
        var isCapital = build.State.Family == BuildFamily.Base;
        if (build.State.Relation == Relation.Self)
            return isCapital ? 0 : 2;
        return isCapital ? 1 : 3;
    }

    /// <summary>Whether the plate would overlap another one if it were shown with this detail.</summary>
    /// <param name="others">only the first so many plates are compared, the most important ones first</param>
    private bool Covers(int index, PlateDetail detail, PlateDetail[] details, int others, float tolerance = 0)
    {
        var bounds = _plates[index].BoundsWith(detail).Shrunk(tolerance);
        for (var i = 0; i < others; i++)
        {
            if (i != index && _plates[i].BoundsWith(details[i]).Overlaps(bounds))
                return true;
        }
        return false;
    }
}
