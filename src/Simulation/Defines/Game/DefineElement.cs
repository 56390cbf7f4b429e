namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

/// <summary>A kind of thing that maps may hold, found by its type, a hyphen and its key.</summary>
public sealed class DefineElement : DefineBase
{
    public string Type { get; set; } = "";

    /// <summary>A code of <see cref="DefineType"/>, with the row of that kind.</summary>
    public int DataType { get; set; }
    public int DataId { get; set; }
    public Feature[] FeatureList { get; set; } = [];
    public bool Show { get; set; }

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Key = row.Text(1);
        Type = row.Text(4);
        DataType = row.Int(5);
        DataId = row.Int(6);
        SetFeature(row.List(7));
        Show = row.Bool(8);
    }

    public void SetFeature(object?[]? array) => FeatureList = TableValue.List(array, Feature.Read);

    /// <summary>The value of the first feature with this key; none when there is none.</summary>
    public string? GetFeature(string key) => Feature.Find(FeatureList, key);
}

/// <summary>A free-form property of a map or element.</summary>
public sealed record Feature(string key, string value)
{
    public static Feature Read(object? data)
    {
        var row = TableRow.From(data);
        return new(row.Text(0), row.Text(1));
    }

    public static string? Find(IEnumerable<Feature> list, string key) => list.FirstOrDefault(feature => feature.key == key)?.value;
}
