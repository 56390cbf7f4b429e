/*
 * Times the lookup of one asset by name with 2 or 200 bundles loaded, each holding ten tiny texts.
 * Load writes the bundles to a temporary content folder, starts the resource system on it and
 * loads them one by one, all outside the timing. Clean deletes the temporary folders and puts the
 * earlier content folder back.
 */
namespace Hexmarch.Bench;

using BenchmarkDotNet.Attributes;
using Hexmarch.Engine;
using Kiv;

/// <summary>Does it take longer to find an asset when more bundles are loaded?</summary>
public class AssetBenchmark
{
    private string _before = "";

    /// <summary>
    /// Has to be at least 2, because Find asks for asset 7 of bundle 1, which is the second bundle.
    /// </summary>
    [Params(2, 200)]
    public int Bundles;

    [GlobalSetup]
    public void Load()
    {
        _before = Machine.ContentFolder;
        Machine.ContentFolder = Directory.CreateTempSubdirectory("hexmarch").FullName;
        Machine.DataFolder = Directory.CreateTempSubdirectory("hexmarch").FullName;
        Stage.Begin();
        var bundles = new List<BundleFile>();
        for (var i = 0; i < Bundles; i++)
        {
            bundles.Add(new() { Name = $"bundle{i}" });
            for (var asset = 0; asset < 10; asset++)
                bundles[i].Add($"texts/{i}-{asset}.txt", [1]);
        }
        foreach (var (path, bytes) in BundleManifest.Pack(bundles))
            SafeFile.Write(Path.Combine(Machine.ContentFolder, "Namespace", path), bytes);
        SafeFile.Write(
            Path.Combine(Machine.ContentFolder, "manifest_namespace.json"),
            """{"main":{"version":"1","local":true}}"""u8
        );
        Resources.AddFolder(Machine.ContentFolder);
        Resource.Reset();
        Run(Resource.InitApp((_, _, _) => { }));
        foreach (var bundle in bundles)
            Run(Resource.LoadBundle(bundle.Name, "", (_, _) => { }));
        // A failed lookup would still yield a time, so the set-up stops here rather than let a
        // miss be measured.
        if (Find() is null)
            throw new InvalidOperationException("the bundles are not there");
    }

    [GlobalCleanup]
    public void Clean()
    {
        Directory.Delete(Machine.ContentFolder, recursive: true);
        Directory.Delete(Machine.DataFolder, recursive: true);
        Machine.ContentFolder = _before;
    }

    [Benchmark]
    public TextAsset? Find() => Resource.LoadAsset<TextAsset>("texts/1-7");

    /// <summary>
    /// Blocks until a loading routine is over by stepping the stage itself, since no game loop runs
    /// here.
    /// </summary>
    private static void Run(System.Collections.IEnumerator steps)
    {
        for (var routine = Stage.Routines.Start(steps); !routine.IsOver; Thread.Sleep(1))
            Stage.Step(0.02f);
    }
}
