using Game.Defines;
using Hexmarch;
using Hexmarch.Maps;
using Kiv;

// Makes the game's maps anew: dotnet run --project tools/Maps [FILE ...], for example match/101.
Stage.Begin();
ContentFiles.Use();
GameCoreManager.single.OnInit();
Resources.AddFolder(Machine.ContentFolder);
EditorElements.Present = new Palette();

var folder = args is ["--to", var to, ..] ? to : Path.Combine(ProjectFolder(), "content", "maps");
var plans = typeof(MapPlan).Assembly.GetTypes().Where(type => type.IsSubclassOf(typeof(MapPlan)) && !type.IsAbstract).Select(type => (MapPlan)Activator.CreateInstance(type)!);
var failed = 0;
foreach (var plan in plans.OrderBy(plan => plan.File, StringComparer.Ordinal).Where(plan => args.Length == 0 || args.Contains(plan.File)))
{
    try
    {
        var chart = plan.Draw();
        var sketch = Path.Combine(ProjectFolder(), "out", "maps", $"{plan.File.Replace('/', '-')}.png");
        Directory.CreateDirectory(Path.GetDirectoryName(sketch)!);
        File.WriteAllBytes(sketch, Sketch.Draw(chart));
        var file = Path.Combine(folder, plan.File);
        Directory.CreateDirectory(Path.GetDirectoryName(file)!);
        File.WriteAllBytes(file, new MapWriter(chart).Write(plan.Data(chart)).ToFile());
        Console.WriteLine($"{plan.File}: {chart.Heights.Count} cells, {chart.Sites.Count} buildings, {new FileInfo(file).Length / 1024} kB");
    }
    catch (InvalidOperationException e)
    {
        Console.Error.WriteLine($"{plan.File}: {e.Message}");
        failed++;
    }
}
return failed;

static string ProjectFolder()
{
    var folder = AppContext.BaseDirectory;
    while (!File.Exists(Path.Combine(folder, "Hexmarch.slnx"))) folder = Path.GetDirectoryName(folder) ?? throw new DirectoryNotFoundException("the project's folder is not above the program");
    return folder;
}
