/*
 * Fills a timed challenge map from fixed columns of a table row, including its rewards, allowed
 * cards and items, and starting objects.
 */
namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

public sealed class ChallengeMap : BaseMap
{
    /// <summary>The rewards for the first win and for a loss.</summary>
    public object?[]? WinResult,
        LoseResult;

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Name = row.Text(4);
        MapId = row.Int(6);
        TimeOut = row.Int(11);
        WinResult = row.List(16);
        LoseResult = row.List(20);
        SetCard(row.List(19));
        SetItem(row.List(24));
        SetFeature(row.List(14));
        SetInitConfig(row.List(21));
        Type = DefineType.ChallengeMap;
        OpenItem = true;
        EndType = "time";
        // Needs the features set above; the mere presence of "Official" decides, whatever its
        // value.
        Official = GetFeature("Official") is not null;
    }
}
