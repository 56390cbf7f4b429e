namespace Kiv;

/// <summary>The kind of value that a node shows.</summary>
public enum BindDataType
{
    /// <summary>Shows nothing and passes the whole object to its children.</summary>
    None,
    String,
    Float,
    Bool,
    Int,
    Double,
    List,
    Object,

    /// <summary>The whole object, whatever the data key says.</summary>
    All,
}
