/*
 * Fills an endless map from fixed columns of a table row, which also supplies the way it ends.
 */
namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

public sealed class EndlessMap : BaseMap
{
    public object?[]? Result;

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Name = row.Text(4);
        MapId = row.Int(6);
        SetFeature(row.List(14));
        Result = row.List(17);
        SetCard(row.List(18));
        SetItem(row.List(21));
        SetInitConfig(row.List(19));
        EndType = row.Text(20);
        Type = DefineType.EndlessMap;
        OpenItem = true;
        // Looks in FeatureList, so SetFeature has to run before this line.
        Official = GetFeature("Official") is not null;
    }
}
