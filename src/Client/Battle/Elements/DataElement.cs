namespace Game.Elements;

using Hexmarch;

/// <summary>An element that is registered on a cell under a type and an id: an area, an item, free data.</summary>
public class DataElement : CoreElement
{
    public object id { get; set; } = "";
    public Vector2Int point { get; set; }
    public string type { get; set; } = "";

    public override object GetId() => id;

    public override Vector2Int GetNode() => point;

    /// <summary>Its figures as a list of {"key", "value"}.</summary>
    public virtual Json GetValue() => Json.List();
}
