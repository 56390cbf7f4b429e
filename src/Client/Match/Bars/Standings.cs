namespace project.game.view;

using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>All sides, the strongest team first: how many buildings each holds, or when it was beaten.</summary>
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
        Texts.Translate("BATTLE_OUT_AT", DateTools.GetEasyFormatTime(milliseconds / 1000));

    public void Show(IEnumerable<Side> sides)
    {
        var ordered = Side.ByTeam(sides)
            .OrderBy(team => team.TrueForAll(side => side.OutAt is not null))
            .ThenByDescending(team => team.Sum(side => side.Buildings))
            .ThenByDescending(team => team.Max(side => side.OutAt))
            .SelectMany(team =>
                team.OrderBy(side => side.OutAt is not null).ThenByDescending(side => side.OutAt ?? side.Buildings)
            )
            .ToList();
        if (ordered.SequenceEqual(_shown))
            return;
        _shown = ordered;
        Clear();
        var ownTeam = ordered.Find(side => side.IsOwn)?.Team ?? 0;
        foreach (var side in ordered)
            AddRow(side, isPartner: !side.IsOwn && side.Team >= 1 && side.Team == ownTeam);
        this.IgnorePointer();
    }

    private void AddRow(Side side, bool isPartner)
    {
        var row = this.Append("standings-row");
        row.SetClass("standings-row--own", side.IsOwn);
        row.SetClass("standings-row--out", side.OutAt is not null);
        row.Append("standings-colour").Style.BackgroundColor = side.Colour;
        if (isPartner)
            row.Append("partner-sign");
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
