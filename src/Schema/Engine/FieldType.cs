namespace Kiv;

/// <summary>How a field's element is read from a positional record.</summary>
public enum FieldType
{
    String,
    Int,
    BigInt,
    Byte,
    Float,
    Boolean,

    /// <summary>A nested record.</summary>
    Struct,
    List,

    /// <summary>A map with text keys.</summary>
    Map,

    /// <summary>A map whose values are lists.</summary>
    MapList,

    /// <summary>A list of lists.</summary>
    ListList,

    /// <summary>A cell in its compact byte form, read as the text "x,y".</summary>
    Vector2,

    /// <summary>Seconds on the server's clock, read as seconds on the local clock.</summary>
    Times,

    /// <summary>Milliseconds on the server's clock, read as seconds on the local clock.</summary>
    Timestamp,

    /// <summary>Always null.</summary>
    None,
}
