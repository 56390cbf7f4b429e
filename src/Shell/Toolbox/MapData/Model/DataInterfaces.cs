namespace Kiv.MapData;

using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;

/// <summary>A record that travels as an array of its members.</summary>
public interface SubmitData
{
    object?[]? Object();
}

public interface DuplexData : SubmitData
{
    void Parse(object?[]? values);
}

/// <summary>A task without content.</summary>
public sealed class TaskDemo : DuplexData
{
    public object?[]? Object() => null;

    public void Parse(object?[]? values) { }
}

public static class DefineBaseType
{
    /// <param name="content">The record's array, its MessagePack bytes, or nothing.</param>
    public static void Parse(DuplexData data, object? content) =>
        data.Parse(content is byte[] bytes ? Wire.Decode<object?[]>(bytes) : new Items([content]).OptionalArray(0));
}

// The game keeps the objects of a shared map. These interfaces are how records are applied to them.

/// <summary>A group of fields.</summary>
public interface BaseProp
{
    object? GetField(string key);
}

public interface UpdateProp : BaseProp
{
    /// <summary>True when the value has changed the field.</summary>
    bool UpdateField(string key, object? value, out object? previous);
    void UpdateExtend(string extend, UpdateExtendTotal total, UpdateResult result);
}

public interface DefineData : SubmitData
{
    DataType? GetDataType();
    object? GetId();
    FieldsDefine GetFieldDefine();
}

public interface PropDefineData : DefineData, UpdateProp
{
    IEnumerable<PropDefineData> Inherits();

    /// <summary>The object's group of fields of that type.</summary>
    UpdateProp Receive(string propType);
}

public interface DataInfo : PropDefineData
{
    /// <summary>The object's own report, which every applied record clears and fills.</summary>
    UpdateResult GetResult();
    void SetMessage(EventMessage message);

    // The dependants of one reference; null for a list that the object does not keep.
    List<string>? ListId(BeDependDefine define);
    List<int>? ListNo(BeDependDefine define);
    List<MapNode>? ListNode(BeDependDefine define);
}

public interface DefineFieldInf
{
    /// <summary>Declares the fields of one group.</summary>
    void DefineField(FieldsDefine define);
}
