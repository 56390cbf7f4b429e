using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Maps;
using Kiv;

// Makes the game's maps anew: dotnet run --project tools/Maps [FILE ...], for example match/101. A sketch of each lies
// in out/maps, also of one that cannot be built. A map that was changed in the map editor stays as it is, unless
// "redraw FILE" asks for its plan. The argument "pictures" photographs the maps for the menus instead, and
// "portraits [KEY ...]" the commanders, heroes and buildings.
Stage.Begin();
Palette.Use();

var project = AppContext.BaseDirectory;
while (!File.Exists(Path.Combine(project, "Hexmarch.slnx")))
{
    project =
        Path.GetDirectoryName(project)
        ?? throw new DirectoryNotFoundException("the project's folder is not above the program");
}

if (args is ["pictures"])
    return Photographs.TakeAll(Path.Combine(project, "content", "maps"));
if (args is ["portraits", .. var keys])
    return Portraits.Take(Path.Combine(project, "content", "icons", "Portrait"), keys);

var isRedrawing = args is ["redraw", _, ..];
var failed = 0;
foreach (var plan in MapPlan.All.Where(plan => args.Length == 0 || args.Contains(plan.File)))
{
    var target = Path.Combine(project, "content", "maps", plan.File);
    if (!isRedrawing && File.Exists(target) && ContentMaps.IsDrawnByHand(SavedMap.Read(File.ReadAllBytes(target))))
    {
        Console.WriteLine(
            $"{plan.File}: changed in the map editor, so its plan is not used; \"redraw {plan.File}\" uses it"
        );
        continue;
    }
    var chart = plan.Empty();
    try
    {
        plan.Fill(chart);
        var map = plan.Writer?.Invoke(chart) ?? new MapWriter(chart).Write(plan.Data(chart));
        var file = map.ToFile();
        Save(target, file);
        Console.WriteLine(
            $"{plan.File}: {chart.Heights.Count} cells, {chart.Sites.Count} buildings, {file.Length / 1024} kB"
        );
    }
    catch (InvalidOperationException e)
    {
        Console.Error.WriteLine($"{plan.File}: {e.Message}");
        failed++;
    }
    Save(Path.Combine(project, "out", "maps", $"{plan.File.Replace('/', '-')}.png"), Sketch.Draw(chart));
}
return failed;

static void Save(string file, byte[] bytes)
{
    Directory.CreateDirectory(Path.GetDirectoryName(file)!);
    File.WriteAllBytes(file, bytes);
}
