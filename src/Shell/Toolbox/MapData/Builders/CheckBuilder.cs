namespace Kiv.MapData;

using Core;
using Hexmarch;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>
/// Conditions for the server to test. <see cref="And"/> names an object, the calls after it say what must hold for it,
/// and <see cref="Or"/> begins an alternative.
/// </summary>
public sealed class CheckBuilder : PooledBuilder<CheckBuilder>
{
    private readonly List<CheckData[]> _groups = [];
    private readonly List<CheckData> _group = [];
    private readonly List<CheckContent> _contents = [];
    private BaseData? _target;

    public CheckBuilder And(DataType dataType, object? id)
    {
        CloseTarget();
        _target = new(dataType, id);
        return this;
    }

    public CheckBuilder Or()
    {
        CloseTarget();
        if (_group.Count > 0)
            _groups.Add([.. _group]);
        _group.Clear();
        return this;
    }

    public CheckBuilder Exist() => Add(new(CheckType.Exist));

    public CheckBuilder NoExist() => Add(new(CheckType.NoExist));

    public CheckBuilder Data(string key, int value) => Add(new(CheckType.Data, key, Value: value));

    public CheckBuilder Data(string key, int value, CheckIntMode mode) =>
        Add(new(TypeOf(CheckType.Equal, mode), key, Value: value));

    public CheckBuilder Position(string key, Vector2Int position, bool equal)
    {
        var type = equal ? CheckType.PositionEqual : CheckType.PositionUnEqual;
        return Add(new(type, key, Value: SerializeByte.Vector2Int(position)));
    }

    public CheckBuilder List(string extend, int index, object? value, CheckIntMode mode) =>
        Add(new(TypeOf(CheckType.ListEqual, mode), extend, index, value));

    public CheckBuilder Set(string extend, object? value, CheckExistMode mode) =>
        Add(new(TypeOf(CheckType.SetExist, mode), extend, Value: value));

    public CheckBuilder Sorted(string extend, int index, object? value, CheckSortedMode mode) =>
        Add(new(TypeOf(CheckType.SortedExist, mode), extend, index, value));

    public CheckBuilder Sustain(string key, int type, int delay, CheckExistMode mode) =>
        Add(new(TypeOf(CheckType.SustainTimeExist, mode), key, type, delay));

    /// <summary>Adds groups in the form in which they travel.</summary>
    public CheckBuilder Parse(object?[] objects)
    {
        _groups.AddRange(new Items(objects).Each((groups, index) => groups.Nested(index).Each(ReadTarget)));
        return this;

        static CheckData ReadTarget(Items group, int index) => CheckData.Read(group.Nested(index));
    }

    /// <summary>Ends the builder. Objects without a condition, and groups without an object, are left out.</summary>
    public CheckData[][] Data() => End(Or()._groups.ToArray());

    protected override void Clear()
    {
        _groups.Clear();
        _group.Clear();
        _contents.Clear();
        _target = null;
    }

    private CheckBuilder Add(CheckContent content)
    {
        if (_target is null)
            throw new InvalidOperationException("a check needs And before it");
        _contents.Add(content);
        return this;
    }

    private void CloseTarget()
    {
        if (_contents.Count > 0)
            _group.Add(new(_target!, [.. _contents]));
        _contents.Clear();
    }

    /// <summary>The check types of one kind follow each other in the order of their modes.</summary>
    private static CheckType TypeOf<TMode>(CheckType first, TMode mode)
        where TMode : struct, Enum => Enum.IsDefined(mode) ? first + Convert.ToByte(mode) : CheckType.None;
}
