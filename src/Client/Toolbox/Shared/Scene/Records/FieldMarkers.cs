namespace Kiv;

/// <summary>Tells an editor that the field names a row of a definition table.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class RefField(string type, bool isKey = false) : Attribute
{
    public readonly string type = type;

    /// <summary>The field holds the row's key, not its id.</summary>
    public readonly bool isKey = isKey;
}

/// <summary>Tells an editor to offer the rows of a definition table.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class SelectRef(string type) : Attribute
{
    public readonly string type = type;
}

/// <summary>Tells an editor to offer the areas.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class SelectArea : Attribute;
