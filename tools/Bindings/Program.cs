namespace Hexmarch.Bindings;

using Hexmarch.Engine;
using Kiv;

/// <summary>Checks every template of the built content. Mistakes are written as the compiler writes its own.</summary>
public static class Program
{
    public static int Main()
    {
        // Pages may read settings while they declare their keys: not the developer's.
        var folder = Directory.CreateTempSubdirectory("hexmarch");
        Machine.DataFolder = folder.FullName;
        LogTools.debug = false;
        try
        {
            Stage.Begin();
            Composition.Connect();
            var check = new BindingCheck(
                DeclaredKeys.OfAllPages(),
                Localization.Cov(Resource.GetLocalLanguage("Chinese")!.Text).Keys
            );
            var mistakes = Resources
                .NamesOf<SceneObject>()
                .SelectMany(name => check.Mistakes($"templates/{name}.xml"))
                .DistinctBy(mistake => mistake.Message)
                .ToList();
            foreach (var mistake in mistakes)
                Console.WriteLine($"content/{mistake.File}({mistake.Line}): error: {mistake.Mistake}");
            return mistakes.Count == 0 ? 0 : 1;
        }
        finally
        {
            Stage.End();
            folder.Delete(recursive: true);
        }
    }
}
