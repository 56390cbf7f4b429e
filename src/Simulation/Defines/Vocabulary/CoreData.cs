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

/// <summary>Whose a thing is.</summary>
public interface IdentityData
{
    int GetIdentity();
    int GetGroup();
    int GetAccountId();
}

/// <summary>Every battle object as rules, computer players and view read it.</summary>
public interface CoreData : DefineData, IdentityData
{
    Vector2Int GetPosition();

    /// <summary>
    /// The value under one of the field keys of <see cref="DefineType"/>; none for a key that the object does not know.
    /// </summary>
    object? GetField(string key);

    /// <summary>The objects whose abilities this one takes over.</summary>
    IReadOnlyList<DefineData> Inherits();
}
