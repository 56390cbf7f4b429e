namespace Hexmarch.Tests;

using Kiv;

/// <summary>Damaged and hostile variants of a map.</summary>
public static class MapMutations
{
    private static readonly string[] Rows = ["b", "i", "r", "a", "a1", "a2", "a3", "cwall"];
    private static readonly string[] Records = ["info", "info", "events", "data"];
    private static readonly int[] Numbers = [0, -1, 1, 2, 3, 7, 33, 59, 99, 102, 1001, int.MaxValue, int.MinValue];
    private static readonly string[] Texts = ["", "x", "0,0", "9999,9999", "0,0|0,0|0,0", "1e99", "{0}{", "Buff"];

    /// <summary>Damages the archive, a packed entry, the document inside one, a number of the board or a setting.</summary>
    public static byte[] Mutate(SavedMap original, Random random)
    {
        var map = new SavedMap(original);
        string[] names = [.. map.Keys];
        var name = random.OneOf(names);
        switch (random.Next(8))
        {
            case 0:
                return Damage(map.ToFile(), random);
            case 1:
                map[name] = Damage(map[name], random);
                break;
            case 2:
                map[name] = PackedBytes.Pack(Damage(PackedBytes.Unpack(map[name]), random));
                break;
            case 3:
                map[name] = map[random.OneOf(names)];
                break;
            case 4 or 5:
                name = random.OneOf(Rows);
                map[name] = ChangeRow(map[name], random);
                break;
            default:
                name = random.OneOf(Records);
                map[name] = name == "data" ? ChangeData(map[name], random) : ChangeRecord(map[name], random);
                break;
        }
        return map.ToFile();
    }

    private static byte[] Damage(byte[] bytes, Random random)
    {
        if (random.Next(6) == 0)
            return bytes[..random.Next(bytes.Length)];
        byte[] damaged = [.. bytes];
        for (var left = random.Next(1, 4); left > 0; left--)
            damaged[random.Next(damaged.Length)] = (byte)random.Next(256);
        return damaged;
    }

    private static byte[] ChangeRow(byte[] entry, Random random)
    {
        var rows = TerrainEntry.Read(entry);
        var at = random.Next(rows.Count);
        var row = rows[at];
        if (row.Length == 0 || random.Next(8) == 0)
            rows.RemoveAt(at);
        else if (random.Next(6) == 0)
            rows[at] = row[..random.Next(row.Length)];
        else
            row[random.Next(row.Length)] = random.OneOf(Numbers);
        return TerrainEntry.Write(rows);
    }

    private static byte[] ChangeData(byte[] entry, Random random) =>
        PackedBytes.Write(ChangeValue(PackedBytes.Read<string>(entry), random));

    private static byte[] ChangeRecord(byte[] entry, Random random)
    {
        var records = PackedBytes.Read<string[]>(entry);
        var at = random.Next(records.Length);
        records[at] = ChangeValue(random.Next(8) == 0 ? random.OneOf(records) : records[at], random);
        return PackedBytes.Write(records);
    }

    private static string ChangeValue(string text, Random random)
    {
        var record = Json.Parse(text);
        var (owner, key) = random.OneOf([.. MembersOf(record)]);
        owner[key] = random.Next(8) switch
        {
            0 => Json.Null,
            1 => Json.List([1, "x"]),
            2 or 3 => random.OneOf(Texts),
            _ => random.OneOf(Numbers),
        };
        return record.ToString();
    }

    private static IEnumerable<(Json Owner, string Key)> MembersOf(Json node) =>
        node.IsObject ? node.Keys.SelectMany(key => MembersOf(node[key]).Append((node, key)))
        : node.IsList ? node.SelectMany(MembersOf)
        : [];

    private static T OneOf<T>(this Random random, T[] choices) => choices[random.Next(choices.Length)];
}
