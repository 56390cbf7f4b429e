namespace project.game.view;

using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>One side of a battle.</summary>
/// <param name="OutAt">the game time of its elimination, or null while it fights</param>
public sealed record Side(string Name, Colour Colour, int Buildings, int? OutAt, bool IsOwn, bool HoldsTarget = false);

/// <summary>All sides, the strongest first: how many buildings each holds, or when it was beaten.</summary>
public sealed class Standings : Element
{
    private List<Side> _shown = [];

    public Standings()
    {
        AddClass("standings");
        TakesPointer = false;
    }

    /// <summary>When a side was beaten.</summary>
    /// <param name="milliseconds">the game time</param>
    public static string OutAt(int milliseconds) =>
        string.Format(ViewTools.L("BATTLE_OUT_AT"), DateTools.GetEasyFormatTime(milliseconds / 1000));

    public void Show(IEnumerable<Side> sides)
    {
        var ordered = sides
            .OrderBy(side => side.OutAt is not null)
            .ThenByDescending(side => side.OutAt ?? side.Buildings)
            .ToList();
        if (ordered.SequenceEqual(_shown))
            return;
        _shown = ordered;
        Clear();
        foreach (var side in ordered)
            AddRow(side);
        this.IgnorePointer();
    }

    private void AddRow(Side side)
    {
        var row = this.Append("standings-row");
        row.SetClass("standings-row--own", side.IsOwn);
        row.SetClass("standings-row--out", side.OutAt is not null);
        row.Append("standings-colour").Style.BackgroundColor = side.Colour;
        row.Append(GameLabel.Plain(side.Name), "standings-name");
        if (side.OutAt is { } time)
        {
            row.Append(GameLabel.Plain(OutAt(time)));
            return;
        }
        row.Append("standings-buildings");
        row.Append(GameLabel.Plain($"{side.Buildings}"));
    }
}
