/*
 * Fills a player-versus-player map from a table row and keeps its rewards by rank for GetResult.
 */
namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

public sealed class PVPMap : BaseMap
{
    /// <summary>The reward for each rank.</summary>
    public Dictionary<int, object?[]?> SortResults = [];

    /// <summary>
    /// Gives an empty array for a missing rank or a null list.
    /// </summary>
    public object?[] GetResult(int sort) => SortResults.GetValueOrDefault(sort) ?? [];

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Name = row.Text(4);
        MapId = row.Int(6);
        SetCard(row.List(12));
        SetItem(row.List(12));
        SetFeature(row.List(14));
        SetInitConfig(row.List(15));
        // Ranks must stay distinct after conversion to numbers, or ToDictionary throws.
        SortResults = row.Read(13, TableValue.Map)
            .ToDictionary(rank => TableValue.Int(rank.Key), rank => TableValue.List(rank.Value));
        Type = DefineType.PvpMap;
    }
}
