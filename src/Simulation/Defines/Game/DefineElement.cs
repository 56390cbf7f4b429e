namespace Game.Defines;

using global::Core.Defines;
using Hexmarch;

/// <summary>A kind of map element. Its look-up key is "type-key".</summary>
[KeyColumn(1)]
public sealed class DefineElement : DefineBase
{
    [Column(4)]
    public string Type { get; set; } = "";

    /// <summary>
    /// The data type (a code of <see cref="DefineType"/>) of the row that <see cref="DataId"/> refers to.
    /// </summary>
    [Column(5)]
    public int DataType { get; set; }

    [Column(6)]
    public int DataId { get; set; }

    [Column(7)]
    public Feature[] FeatureList { get; set; } = [];

    [Column(8)]
    public bool Show { get; set; }

    public void SetFeature(object?[]? array) => FeatureList = TableValue.List(array, Feature.Read);

    /// <summary>The value of the first feature with this key, or null.</summary>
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

    public static string? Find(IEnumerable<Feature> list, string key) =>
        list.FirstOrDefault(feature => feature.key == key)?.value;
}
