namespace Core.Defines;

using Hexmarch;

public enum AttrInfoType : byte
{
    BOOL,
    PERCENT,
    NUMBER,
}

/// <summary>One attribute of the catalogue, such as "attack" or "notControl".</summary>
public sealed class AttrInfo
{
    public readonly RefInfo refInfo = new();
    public readonly AttrInfoType type;
    public readonly bool isData;

    /// <summary>Every new attribute store starts with this attribute's default.</summary>
    public readonly bool isBattle;
    public readonly int Default;

    public AttrInfo(object?[] data)
    {
        var row = new TableRow(data);
        refInfo.id = row.Int(0);
        type = (AttrInfoType)row.Byte(1);
        refInfo.key = row.Text(2);
        isData = row.Bool(3);
        isBattle = row.Bool(4);
        Default = row.Int(5);
    }

    /// <summary>Evaluates a value: a percentage is a probability that is rolled, a flag is 0 or 1.</summary>
    public int Compute(int value, SeededRandom random) =>
        type switch
        {
            AttrInfoType.PERCENT => FixedMath.IsOk(random, value) ? 1 : 0,
            AttrInfoType.BOOL => value > 0 ? 1 : 0,
            _ => value,
        };

    public object?[] ToObject() => [refInfo.id, (byte)type];

    public override string ToString() => $"AttrInfo:{refInfo} type->{type}";
}

/// <summary>A reference to a table row.</summary>
public sealed class RefInfo
{
    public int id;
    public string key = "";
    public string name = "";

    public override string ToString() => $"RefInfo: ref->{(key.Length > 0 ? key : id)} name->{name}";
}
