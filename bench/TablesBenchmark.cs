/*
 * Measures the start of GameCoreManager, and the loading of enlarged tables into a core with only
 * a GameDefineModule. Read prepares those tables once as bytes under their game names, so that
 * making them is not part of the measured time.
 */
namespace Hexmarch.Bench;

using global::Core;
using BenchmarkDotNet.Attributes;
using Game.Defines;
using Hexmarch.Content;

/// <summary>How long does a start take: the game's own tables, and ten thousand rows in all?</summary>
public class TablesBenchmark
{
    private const int Rows = 10_000;
    private Dictionary<string, byte[]> _large = null!;

    [GlobalSetup]
    public void Read()
    {
        PlatformLog.Sink = (_, _) => { };
        ContentFiles.Use();
        var content = ContentBuild.Read(Path.Combine(Machine.ContentFolder, "../../content"));
        _large = TableForms.All.ToDictionary(form => form.GameName, form => Repeat(form, content));
    }

    /// <summary>The rows of the game again and again under new ids. Attributes number 256 at most.</summary>
    private static byte[] Repeat(TableForm form, ContentBuild content)
    {
        // Besides the two named tables, an empty one keeps its bytes as well: it has nothing to
        // repeat, and the remainder by its count would divide by zero.
        var rows = content.Tables[form.Name].Rows;
        if (form.Name is "attr" or "config" || rows.Count == 0)
            return content.Made[form.Name];
        return RowBytes.Write(
            Enumerable
                .Range(0, Rows / TableForms.All.Length)
                .Select(i =>
                {
                    // The source rows are taken in turn. In a table of 30 rows, i = 31 copies row
                    // 1 and gets the id 32; without a new id the copies would repeat those of
                    // their sources.
                    var row = form.Row is { } write
                        ? write(rows[i % rows.Count], content.Tables)
                        : form.Columns.Write(rows[i % rows.Count], content.Tables);
                    row[0] = i + 1;
                    return (object?)row;
                })
                .ToArray()
        );
    }

    [Benchmark]
    public void StartOfTheGame() => new GameCoreManager().OnInit();

    [Benchmark]
    public void TenThousandRows()
    {
        var core = new Core("bench");
        var game = core.RegisterModule(new GameDefineModule());
        core.Initialize();
        foreach (var (name, bytes) in _large)
        {
            game.DefineModule!.LoadResource(name, bytes);
            game.LoadResource(name, bytes);
        }
    }
}
