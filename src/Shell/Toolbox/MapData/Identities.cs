namespace Kiv.MapData;

using System.Globalization;
using Core;
using Hexmarch;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>A code that the game gives a meaning. Two are equal when their numbers are.</summary>
public class TypeEnumExtend(byte value)
{
    /// <summary>Takes the low eight bits.</summary>
    public TypeEnumExtend(int value)
        : this(unchecked((byte)value)) { }

    public byte Value => value;

    public override bool Equals(object? other) => other is TypeEnumExtend code && code.Value == Value;

    public override int GetHashCode() => Value;
}

public class DataType(byte value) : TypeEnumExtend(value);

public class SystemEvent(byte value) : TypeEnumExtend(value);

/// <summary>The code of a movement or touch logic.</summary>
public class LogicType(byte value)
{
    public byte Value => value;
}

/// <summary>A cell that may be missing.</summary>
public sealed record PositionInt(int X, int Y)
{
    public static PositionInt FromVector(Vector2Int cell) => new(cell.X, cell.Y);

    public static PositionInt? Parse(byte[]? bytes) =>
        bytes is null or [] ? null : FromVector(SerializeByte.Byte2Vector(bytes));

    public static PositionInt?[] Parse(object?[] values) =>
        new Items(values).Each((list, index) => Parse(list.OptionalBytes(index)));

    /// <summary>No bytes for no cell.</summary>
    public static byte[] Object(PositionInt? position) =>
        position is null ? [] : SerializeByte.Int2Byte(position.X, position.Y);

    public Vector2Int ToVector2Int() => new(X, Y);
}

/// <summary>A cell of some map.</summary>
public sealed record MapNode(string MapNoId, Vector2Int Position)
{
    public static MapNode Read(Items items) => new(items.Text(0), items.Cell(1));
}

/// <summary>The bare identity of a data object.</summary>
/// <param name="id">A text, a number or a cell.</param>
public class BaseData(DataType? dataType, object? id) : DefineData
{
    public DataType? DataType { get; set; } = dataType;
    public object? Id { get; set; } = id;

    public static BaseData Parse(DataType? dataType, object? id) => new(dataType, id);

    public static BaseData From(DefineData data) => new(data.GetDataType(), data.GetId());

    public static BaseData Get(Items items) => new(new(items.Byte(0)), items[1]);

    public virtual DataType? GetDataType() => DataType;

    public virtual object? GetId() => Id;

    public virtual FieldsDefine GetFieldDefine() => throw new NotSupportedException("a bare identity has no fields");

    public virtual object?[] Object() => [(int)(DataType?.Value ?? 0), Positional.Id(Id)];

    /// <summary>Encoded with the id as text.</summary>
    public byte[] Bytes() => Wire.Encode<object?[]>([Object()[0], Items.TextOf(Id)]);

    public int GetIntId() => Convert.ToInt32(Id, CultureInfo.InvariantCulture);

    public override bool Equals(object? other) =>
        other is DefineData data && Equals(data.GetDataType(), DataType) && Equals(data.GetId(), Id);

    public override int GetHashCode() => HashCode.Combine(DataType, Id);
}
