namespace Game.Managers;

using Hexmarch;
using Kiv;

// The descriptions of recorded matches. A description's id names its replay file, which the battle scene writes.
public sealed partial class GameSingleManager
{
    public const int MAX_RECORDS = 20;

    public Json GetRecords() => ReadEntries(StoreKey.Records);

    public void SaveRecords(Json arr) => Remember(StoreKey.Records, arr);

    public Json? GetRecord(int id) => FindById(GetRecords(), id);

    /// <summary>A replay runs the rules again, so only the version that recorded it can play it.</summary>
    public bool CanPlayRecord(int id) =>
        GetRecord(id)?["version"] is not { Exists: true, Text.Length: > 0 } version
        || version.Text == GameCenter.GetVersion();

    /// <summary>
    /// Replaces the description with the same id, or appends and drops the oldest ones beyond the limit.
    /// </summary>
    public void SaveRecord(Json record)
    {
        var records = GetRecords();
        var index = IndexOfId(records, record["id"].Int);
        if (index >= 0)
        {
            records[index] = record;
            SaveRecords(records);
            return;
        }

        var evicted = records.OrderBy(TimeOf).Take(records.Count + 1 - MAX_RECORDS).ToList();
        foreach (var entry in evicted)
            records.Remove(entry);
        SaveRecords(records.Add(record));
        foreach (var entry in evicted)
            Global.DelRecordFile(entry["id"].Int);

        // What comes from the future is from a time when the clock was wrong, and would push out each new one.
        static DateTime TimeOf(Json entry) =>
            DateTools.GetDate(entry["timestamp"].Int) is var time && time <= DateTools.GetNow() ? time : default;
    }

    public void DelRecord(int id)
    {
        var records = GetRecords();
        records.RemoveAt(IndexOfId(records, id));
        SaveRecords(records);
        Global.DelRecordFile(id);
    }

    /// <summary>
    /// Chooses the next replay. False when its file is damaged: the player is told, and the record leaves the list.
    /// </summary>
    public bool SelectRecord(int id)
    {
        if (SetAsideDamagedArchive(Global.RecordWithId(id), Refusal.DamagedRecord))
        {
            DelRecord(id);
            return false;
        }
        Remember(StoreKey.Record, id);
        return true;
    }

    public int GetSelectRecordId() => ReadInt(StoreKey.Record);
}
