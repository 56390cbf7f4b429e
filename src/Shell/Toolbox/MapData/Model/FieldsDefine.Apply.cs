/*
 * Applies server records to a data object as changes of fields, extends and dependency lists,
 * matching numbers to names by their place in the declared lists. CreateRender takes a node's full
 * state, while UpdateRender and UpdateNotice pass sparse changes to Update with the name lists of
 * their own channel. These three return the object's own UpdateResult, which they clear first, so
 * a caller must read it before the next record reaches the same object.
 */
namespace Kiv.MapData;

using Core;
using Kiv.Halvex.Logic;

/// <summary>Applies the server's records to a data object. Numbers that the type does not know are skipped.</summary>
public sealed partial class FieldsDefine
{
    /// <summary>Applies a node's full state, but not its dependency lists.</summary>
    public UpdateResult CreateRender(DataInfo target, ChessData data)
    {
        var result = target.GetResult();
        result.Clear();
        // The previous cell is discarded, so this step adds nothing to the result.
        target.Receive(PositionProp).UpdateField(DefineBase.Position, SerializeByte.Vector2Byte(data.Position), out _);
        // Zip pairs by place and stops at the shorter side: with five names and three values, the
        // last two fields keep what they held.
        foreach (var (name, value) in ChessProp.Zip(data.Props ?? []))
            ApplyField(target, name, value, result);
        foreach (var (name, items) in ChessExtend.Zip(data.Extends ?? []))
            ApplyExtend(target, name, new() { Reset = items ?? [] }, result);
        KeepMessage(target, data.Message);
        return result;
    }

    /// <summary>Applies a change from the feed of nodes.</summary>
    public UpdateResult UpdateRender(DataInfo target, UpdatePublicData? change) =>
        Update(target, change, ChessProp, ChessExtend);

    /// <summary>Applies a change from the cooperation client's notices.</summary>
    public UpdateResult UpdateNotice(DataInfo target, UpdatePublicData? change) =>
        Update(target, change, NoticeProp, NoticeExtend);

    private UpdateResult Update(DataInfo target, UpdatePublicData? change, List<string> fields, List<string> extends)
    {
        var result = target.GetResult();
        result.Clear();
        // The result is already cleared here, so a missing change reports nothing instead of the
        // last record's changes.
        if (change is not { IsExist: true })
            return result;

        foreach (var prop in change.Props.Where(prop => prop.Key < fields.Count))
            ApplyField(target, fields[prop.Key], prop.Value, result);
        foreach (var (slot, total) in change.ParseExtend().Where(entry => entry.Key < extends.Count))
            ApplyExtend(target, extends[slot], total, result);

        // Dependency numbers count within the object's own type, so its registered definition is
        // used; this one serves when the type is null or not registered.
        var own = target.GetDataType() is { } type ? FDMap.GetValueOrDefault(type.Value, this) : this;
        own.ApplyLists(change.ListId, target.ListId, id => id, result.DependId);
        own.ApplyLists(change.ListNo, target.ListNo, number => number, result.DependNo);
        own.ApplyLists(change.ListNode, target.ListNode, NodeAt, result.DependNode);
        KeepMessage(target, change.Message);
        return result;

        // MapNode compares by value, so with the empty map id a removal finds just those entries
        // that have an empty id too.
        static MapNode NodeAt(byte[]? cell) => new("", SerializeByte.Byte2Vector(cell ?? []));
    }

    private void ApplyField(DataInfo target, string name, object? value, UpdateResult result)
    {
        if (target.Receive(Map[name].PropType).UpdateField(name, value, out var previous))
            result.AddField(name, previous);
    }

    private void ApplyExtend(DataInfo target, string name, UpdateExtendTotal total, UpdateResult result)
    {
        target.Receive(Map[name].PropType).UpdateExtend(name, total, result);
        // A reset adds the name without indexes, which stands for the whole extend. Otherwise
        // changes at 2 and 5 add those two indexes.
        if (total.Reset is not null)
            result.AddExtend(name);
        else
            total.List.ForEach(change => result.AddExtend(name, change.Index));
    }

    private void ApplyLists<TSent, TKept>(
        UpdateList<TSent>[] changes,
        Func<BeDependDefine, List<TKept>?> listOf,
        Func<TSent, TKept> read,
        List<byte> changed
    )
    {
        foreach (var change in changes)
        {
            // Skips a number with no declared reference, and a list that the object does not keep.
            if (BeDepends.ElementAtOrDefault(change.Key) is not { } reference || listOf(reference) is not { } list)
                continue;
            if (change.Logic)
                list.Add(read(change.Value));
            else
                list.Remove(read(change.Value));
            changed.Add((byte)change.Key);
        }
    }

    private static void KeepMessage(DataInfo target, EventMessage? message)
    {
        // Other messages leave the one set earlier in place.
        if (message is { Persistent: true })
            target.SetMessage(message);
    }
}
