namespace Kiv.MapData;

using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>The conditions on one object. All must hold.</summary>
public sealed record CheckData(BaseData Data, CheckContent[] Checks) : SubmitData
{
    public static CheckData Read(Items items) =>
        new(BaseData.Get(items.Nested(0)), items.Records(1, CheckContent.Read) ?? []);

    public object?[] Object() => [Data.Object(), Positional.Array(Checks)];
}

/// <param name="Key">The field that is tested.</param>
public sealed record CheckContent(CheckType CheckType, string Key = "", int Index = 0, object? Value = null)
    : SubmitData
{
    public static CheckContent Read(Items items) =>
        new((CheckType)items.Byte(0), items.Text(1), items.Int(2), items[3]);

    public object?[] Object() => [(byte)CheckType, Key, Index, Value];
}

/// <summary>A request that the server carries out when all checks of any one group hold.</summary>
public abstract record CheckedContent
{
    public CheckData[][]? Checks { get; init; }

    protected object?[] CheckGroups => Positional.TwoArray(Checks);
}

/// <summary>An operation that holds an unfinished check builder, and finishes it when it is first written.</summary>
public abstract class CheckedOperateData
{
    private object?[]? _groups;

    public CheckBuilder? Checks { get; init; }

    protected object?[] CheckGroups => _groups ??= Positional.TwoArray(Checks?.Data());
}
