namespace Core.Defines;

using Hexmarch;

/// <summary>Names something that costs refer to, such as a currency. Tables find it by its key, a hyphen and its type.</summary>
public sealed class RelationGroupDefine : DefineBase
{
    public string Name { get; private set; } = "";
    public string Desc { get; private set; } = "";
    public string Type { get; private set; } = "";

    public override void FromData(object?[] data)
    {
        var row = new TableRow(data);
        Id = row.Int(0);
        Key = row.Text(1);
        Name = row.Text(2);
        Desc = row.Text(3);
        Type = row.Text(4);
    }

    public override object?[] ToData() => [Id, Key, Name, Desc, Type];
}
