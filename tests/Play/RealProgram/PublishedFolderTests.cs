/*
 * Checks that the licence text in the published Windows folder names each package and runtime pack
 * listed in its dependency file.
 */
namespace Hexmarch.Tests.RealProgram;

public sealed class PublishedFolderTests
{
    [LongFact]
    public void ItHoldsTheTermsOfItsLibraries()
    {
        var folder = Path.Combine(Places.Root, "out/publish/win-x64");
        var libraries = Json.Parse(File.ReadAllText(Path.Combine(folder, "Hexmarch.deps.json")))["libraries"];
        var terms = File.ReadAllText(Path.Combine(folder, "licences/libraries.txt"));

        var foreign = libraries
            .Keys.Where(library => libraries[library]["type"].Text is "package" or "runtimepack")
            .ToList();
        // Assert.All passes on an empty list, so this first proves that the filter found
        // something.
        Assert.Contains(foreign, library => library.StartsWith("runtimepack.Microsoft.NETCore.App"));
        // "runtimepack.A/1.2" is looked up as "A 1.2".
        Assert.All(foreign, library => Assert.Contains(library.Replace("runtimepack.", "").Replace('/', ' '), terms));
    }
}
