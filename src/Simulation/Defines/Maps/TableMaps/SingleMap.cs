namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

// A built-in single-player map. Its seats, cards and items are in the map's file.

public sealed class SingleMap : BaseMap
{
    public object?[]? Result;
    public string? Desc;

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Name = row.Text(4);
        Type = DefineType.SingleMap;
        Seed = Id;
        EndType = "finish";
        OpenItem = true;
        Official = true;
    }
}
