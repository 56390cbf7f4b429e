/*
 * Turns each kind of change into one entry with the same four slots: kind, key, index and value.
 * Nearly everything ends in Change, which appends to _changes; ChangeItem and Refer are routes to
 * it for list items and for references to other objects. The entries wait there until the update
 * is closed, which copies them into the batch in the order of the calls. What the key, index and
 * value slots hold depends on the kind, so the reader of an entry must look at the kind first.
 */
namespace Kiv.MapData;

using Hexmarch;
using Kiv.Halvex.Network;

/// <summary>The changes of an update. What each does to a field is the server's rule.</summary>
public sealed partial class OperateBuilder
{
    /// <summary>
    /// A record is converted to its object form first; other values are passed on as they are.
    /// </summary>
    public OperateBuilder ChangeData(string key, object? value) =>
        Change(UpdateOperate.ChangeData, key, 0, value is SubmitData record ? record.Object() : value);

    public OperateBuilder ChangeDateTime(string key, int delay) => Change(UpdateOperate.ChangeDateTime, key, 0, delay);

    /// <summary>
    /// This kind needs no key, so the slot stays empty and the cell goes into the value in packed
    /// form.
    /// </summary>
    public OperateBuilder ChangePosition(Vector2Int position) =>
        Change(UpdateOperate.ChangePosition, "", 0, Positional.Cell(position));

    public OperateBuilder ChangeIgnore(bool ignore) => Change(UpdateOperate.ChangeIgnore, "", 0, ignore);

    public OperateBuilder ChangeInherit(string inheritKey, DataType dataType, object? id) =>
        Refer(UpdateOperate.ChangeInherit, inheritKey, dataType, id);

    public OperateBuilder ChangeDataGreater(string key, int value) =>
        Change(UpdateOperate.ChangeDataGreater, key, 0, value);

    public OperateBuilder ChangeDataLesser(string key, int value) =>
        Change(UpdateOperate.ChangeDataLesser, key, 0, value);

    public OperateBuilder ChangeDataGreaterSync(string key, int value) =>
        Change(UpdateOperate.ChangeDataGreaterSync, key, 0, value);

    public OperateBuilder ChangeDataLesserSync(string key, int value) =>
        Change(UpdateOperate.ChangeDataLesserSync, key, 0, value);

    public OperateBuilder IncrData(string key, int value) => Change(UpdateOperate.IncrData, key, 0, value);

    public OperateBuilder IncrDataSync(string key, int value) => Change(UpdateOperate.IncrDataSync, key, 0, value);

    /// <summary>
    /// The bound travels in the index slot: IncrDataGreater("hp", 5, 10) becomes key "hp", index
    /// 10, value 5. The three variants below do the same.
    /// </summary>
    public OperateBuilder IncrDataGreater(string key, int value, int greater) =>
        Change(UpdateOperate.IncrDataGreater, key, greater, value);

    public OperateBuilder IncrDataLesser(string key, int value, int lesser) =>
        Change(UpdateOperate.IncrDataLesser, key, lesser, value);

    public OperateBuilder IncrDataGreaterSync(string key, int value, int greater) =>
        Change(UpdateOperate.IncrDataGreaterSync, key, greater, value);

    public OperateBuilder IncrDataLesserSync(string key, int value, int lesser) =>
        Change(UpdateOperate.IncrDataLesserSync, key, lesser, value);

    /// <summary>
    /// With index -1 no entry is made, so an update holding only this call counts as having no
    /// changes and is left out of the batch.
    /// </summary>
    public OperateBuilder ChangeList(string extend, int index, object? value) =>
        ChangeItem(UpdateOperate.ChangeList, extend, index, value);

    public OperateBuilder ChangeListTime(string extend, int index, int second) =>
        ChangeItem(UpdateOperate.ChangeListTime, extend, index, second);

    public OperateBuilder IncrList(string extend, int index, int value) =>
        ChangeItem(UpdateOperate.IncrList, extend, index, value);

    public OperateBuilder IncrListFrom(string extend, int index, int from) =>
        ChangeItem(UpdateOperate.IncrListFrom, extend, index, from);

    public OperateBuilder AddSet(string extend, int value) => Change(UpdateOperate.AddSet, extend, 0, value);

    public OperateBuilder RemoveSet(string extend, int value) => Change(UpdateOperate.RemoveSet, extend, 0, value);

    /// <summary>
    /// The index slot carries the sort number here, the delay in AddTimeSorted and the number in
    /// RemoveTimeSorted.
    /// </summary>
    public OperateBuilder AddSorted(string extend, object? value, int sort) =>
        Change(UpdateOperate.AddSorted, extend, sort, value);

    public OperateBuilder RemoveSorted(string extend, object? value) =>
        Change(UpdateOperate.RemoveSorted, extend, 0, value);

    public OperateBuilder AddTimeSorted(string extend, object? value, int delaySecond) =>
        Change(UpdateOperate.AddTimeSorted, extend, delaySecond, value);

    public OperateBuilder RemoveTimeSorted(string extend, object? value, int number) =>
        Change(UpdateOperate.RemoveTimeSorted, extend, number, value);

    /// <summary>Both times are seconds.</summary>
    public OperateBuilder ResetSchedule(string key, float time, int delay) =>
        Change(UpdateOperate.ResetSchedule, key, delay * 1000, (int)(time * 1000f));

    public OperateBuilder RemoveSchedule(string key) => Change(UpdateOperate.RemoveSchedule, key, 0, null);

    /// <summary>Ends the schedule builder.</summary>
    public OperateBuilder HoldSchedule(string key, ScheduleBuilder schedule) =>
        Change(UpdateOperate.HoldSchedule, key, 0, Positional.Packed(schedule.Data()));

    /// <summary>
    /// The slots are reused: the key holds the packed content as text, the index the event mode,
    /// and the value the event that is bound.
    /// </summary>
    public OperateBuilder BindEvent(EventData eventData, byte e) =>
        Change(UpdateOperate.BindEvent, PackedText(eventData.Content), (int)eventData.Mode, e);

    public OperateBuilder ClearEvent(byte e) => Change(UpdateOperate.ClearEvent, "", 0, e);

    /// <summary>
    /// Laid out like BindEvent, with the task's number as the index and the encoded parameters as
    /// the value.
    /// </summary>
    public OperateBuilder AddTask(TaskContent task, object?[]? param) =>
        Change(UpdateOperate.AddTask, PackedText(task.Content), task.Task, Wire.Encode(param));

    public OperateBuilder AddDepend(string dependKey, DataType dataType, object? id) =>
        Refer(UpdateOperate.AddDepend, dependKey, dataType, id);

    public OperateBuilder RemoveDepend(string dependKey, DataType dataType, object? id) =>
        Refer(UpdateOperate.RemoveDepend, dependKey, dataType, id);

    public OperateBuilder AddRelation(string relation, DataType dataType, object? id) =>
        Refer(UpdateOperate.AddRelation, relation, dataType, id);

    public OperateBuilder RemoveRelation(string relation, DataType dataType, object? id) =>
        Refer(UpdateOperate.RemoveRelation, relation, dataType, id);

    /// <summary>
    /// The direction is expressed by the kind of operation alone; key, type and id are the same
    /// both ways.
    /// </summary>
    public OperateBuilder AddLink(string relation, DataType dataType, object? id, bool reverse = false) =>
        Refer(reverse ? UpdateOperate.AddToLink : UpdateOperate.AddLink, relation, dataType, id);

    public OperateBuilder RemoveLink(string relation, DataType dataType, object? id, bool reverse = false) =>
        Refer(reverse ? UpdateOperate.RemoveFromLink : UpdateOperate.RemoveLink, relation, dataType, id);

    /// <summary>
    /// Does not check that an update is open. Update discards changes made before it, while
    /// DataOfUpdate returns the list even if Update was not called. As an example of the slots,
    /// ResetSchedule("k", 1.5f, 2) arrives here with index 2000 and value 1500, both in
    /// milliseconds.
    /// </summary>
    private OperateBuilder Change(UpdateOperate kind, string key, int index, object? value)
    {
        _changes.Add(new(kind, key, index, value));
        return this;
    }

    /// <summary>A negative index means that there is no such item, and changes nothing.</summary>
    private OperateBuilder ChangeItem(UpdateOperate kind, string extend, int index, object? value) =>
        index < 0 ? this : Change(kind, extend, index, value);

    /// <summary>
    /// A reference needs a type and an id, so the type's value takes the index slot and the id the
    /// value slot.
    /// </summary>
    private OperateBuilder Refer(UpdateOperate kind, string key, DataType dataType, object? id) =>
        Change(kind, key, dataType.Value, Positional.Id(id));

    /// <summary>
    /// The key slot is a string, so packed bytes have to become base64 text to fit in it.
    /// </summary>
    private static string PackedText(SubmitData? content) => Convert.ToBase64String(Positional.Packed(content));
}
