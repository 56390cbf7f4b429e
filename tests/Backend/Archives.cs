namespace Hexmarch.Tests;

using System.Buffers.Binary;
using System.Text;

/// <summary>Valid and invalid zip files.</summary>
public static class Archives
{
    public static byte[] Of(params (string Name, string Text)[] entries) =>
        new SavedMap(
            entries.Select(entry => KeyValuePair.Create(entry.Name, Encoding.UTF8.GetBytes(entry.Text)))
        ).ToFile();

    public static byte[] MatchMap(string no) => File.ReadAllBytes(Path.Combine(Machine.ContentFolder, "match", no));

    public static byte[] Unsound(string kind) =>
        kind switch
        {
            "cut" => MatchMap("101")[..4000],
            "html" => "<html>Not found</html>"u8.ToArray(),
            "bomb" => Claiming(size: 2_000_000_000),
            "short entry" => Claiming(size: 1000),
            "swollen" => Of(("data", new string('x', MapArchive.Largest + 1))),
            "many" => Of([
                .. Enumerable.Range(0, 5).Select(name => ($"{name}", new string('x', MapArchive.Largest / 4))),
            ]),
            "climbing" => Of(("../../outside", "x")),
            _ => throw new ArgumentException(kind),
        };

    /// <summary>An archive whose directory gives its one entry another size than it has.</summary>
    private static byte[] Claiming(int size)
    {
        const int sizeOffset = 24;
        var zip = Of(("data", "text"));
        var directory = zip.AsSpan().IndexOf("PK\u0001\u0002"u8);
        BinaryPrimitives.WriteInt32LittleEndian(zip.AsSpan(directory + sizeOffset), size);
        return zip;
    }
}
