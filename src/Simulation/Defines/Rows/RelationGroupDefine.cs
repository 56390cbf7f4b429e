namespace Core.Defines;

/// <summary>
/// Names something that costs refer to, such as a currency. Tables find it by its key, a hyphen and its type.
/// </summary>
[KeyColumn(1)]
public sealed class RelationGroupDefine : DefineBase
{
    [Column(2)]
    public string Name { get; private set; } = "";

    [Column(3)]
    public string Desc { get; private set; } = "";

    [Column(4)]
    public string Type { get; private set; } = "";

    public override object?[] ToData() => [Id, Key, Name, Desc, Type];
}
