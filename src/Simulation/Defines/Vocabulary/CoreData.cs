namespace Core.Defines;

using Hexmarch;

/// <summary>A battle object by kind, id and definition key.</summary>
public interface DefineData
{
    /// <summary>One of the byte codes of <see cref="DefineType"/>.</summary>
    byte GetDataType();

    /// <summary>A text for buildings, troops, areas and items, a number for sides, a cell for nodes.</summary>
    object? GetId();

    string? GetKey();
}

/// <summary>The owner of a battle object.</summary>
public interface IdentityData
{
    int GetIdentity();
    int GetGroup();
    int GetAccountId();
}

/// <summary>The read interface of every battle object, used by the rules, the computer players and the view.</summary>
public interface CoreData : DefineData, IdentityData
{
    Vector2Int GetPosition();

    /// <summary>The value under one of the field keys of <see cref="DefineType"/>; null for an unknown key.</summary>
    object? GetField(string key);

    /// <summary>The objects whose abilities this one inherits.</summary>
    IReadOnlyList<DefineData> Inherits();
}
