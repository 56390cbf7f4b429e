namespace Kiv.MapData;

using Kiv.Halvex.Network;

/// <summary>A field or an extend of a data type, in the group that has declared it first.</summary>
public sealed record FieldDefine(string Prop, string PropType)
{
    public byte ChessIndex { get; internal set; }
    public byte NoticeIndex { get; internal set; }
}

/// <summary>A reference from a field of the declaring type (BeDepend) to a field of another type (Depend).</summary>
public sealed record BeDependDefine(
    int Index,
    string BeDepend,
    DataType BeDependType,
    string Depend,
    DataType DependType,
    bool IsChess
)
{
    public bool BeDependIsPosition { get; internal set; }
    public bool DependIsPosition { get; internal set; }
}

/// <summary>A reference as the referenced type sees it.</summary>
/// <param name="IsPosition">The declaring type's objects have a cell.</param>
public sealed record DependDefine(BeDependDefine Be, bool IsPosition)
{
    public string Key => Be.Depend;
}

/// <summary>The fields that many types share. They are numbered after a type's own, in the order given here.</summary>
public sealed class FieldsDefineManager
{
    public List<string> Chess { get; } = [];
    public List<string> Notice { get; } = [];

    public FieldsDefineManager BindChess(params string[] names)
    {
        Chess.AddRange(names);
        return this;
    }

    public FieldsDefineManager BindNotice(params string[] names)
    {
        Notice.AddRange(names);
        return this;
    }

    public FieldsDefineManager Finish(FieldsDefine define)
    {
        define.BindNotice([.. Notice.Where(define.NoticeOther.Contains)]);
        define.BindChess([.. Chess.Where(define.ChessOther.Contains)]);
        return this;
    }
}

public static class DefineBase
{
    /// <summary>The field that holds an object's cell.</summary>
    public const string Position = "position";

    public static readonly FieldsDefineManager FDM = new();

    /// <summary>Flags as bits, the first one lowest.</summary>
    public static int ConvertArrayToInt(int[] flags) =>
        flags.Select((flag, place) => flag << place).Aggregate(0, (bits, bit) => bits | bit);

    public static int[] ConvertToIntArray(object? value) => value is null ? [] : new Items((object?[])value).Ints();
}
