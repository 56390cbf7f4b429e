namespace Core.Basics;

using Hexmarch;

/// <summary>The identity and owner of a building, troop, area or item.</summary>
public class IdProp
{
    public string Id = "";
    public string Name = "";

    /// <summary>The account id of its owner, 0 for nobody.</summary>
    public int Account;

    public IdProp() { }

    public IdProp(object?[]? data)
    {
        var row = new TableRow(data ?? []);
        Id = row.Optional(0, TableValue.Text);
        Name = row.Optional(1, TableValue.Text);
        Account = row.Optional(2, TableValue.Int);
    }
}

/// <summary>The identity and owner of a map cell. Its id is its position.</summary>
public class NodeProp
{
    public Vector2Int Id;
    public string Name = "";
    public int Account;

    /// <summary>The tags of the cell, which rules can test.</summary>
    public string[]? Keys;

    public NodeProp() { }

    public NodeProp(object?[]? data)
    {
        var row = new TableRow(data ?? []);
        Id = row.Optional(0, PropValue.Cell);
        Name = row.Optional(1, TableValue.Text);
        Account = row.Optional(2, TableValue.Int);
    }
}

/// <summary>The account of a player side.</summary>
public class OpenProp
{
    public int Id;
    public string Name = "";

    public OpenProp() { }

    public OpenProp(object?[]? data)
    {
        var row = new TableRow(data ?? []);
        Id = row.Optional(0, TableValue.Int);
        Name = row.Optional(1, TableValue.Text);
    }
}

/// <summary>The position, definition key and side of a battle object.</summary>
public class MapProp
{
    public Vector2Int Position;

    /// <summary>The key of its definition row.</summary>
    public string Key = "";
    public int Identity;
    public int Group;
    public int SubPosition;

    public MapProp() { }

    public MapProp(Vector2Int position) => Position = position;

    public MapProp(object?[]? data)
    {
        var row = new TableRow(data ?? []);
        Position = row.Optional(0, PropValue.Cell);
        Key = row.Optional(1, TableValue.Text);
        Identity = row.Optional(2, TableValue.Int);
        Group = row.Optional(3, TableValue.Int);
    }
}
