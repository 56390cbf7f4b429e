namespace Core.Defines;

/// <summary>A resource that costs refer to, such as a currency. Its look-up key is "key-type".</summary>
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
