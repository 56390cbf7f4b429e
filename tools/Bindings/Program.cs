namespace Hexmarch.Bindings;

using Hexmarch.Engine;
using Kiv;

/// <summary>Checks every template of the built content. Errors are written as the compiler writes its own.</summary>
public static class Program
{
    public static int Main()
    {
        // Pages may read settings while they declare their keys: not the developer's.
        var folder = Directory.CreateTempSubdirectory("hexmarch");
        Machine.DataFolder = folder.FullName;
        try
        {
            Stage.Begin();
            Composition.Connect();
            LogTools.debug = false;
            var check = new BindingCheck(
                DeclaredKeys.OfAllPages(),
                Localization.Cov(Resource.GetLocalLanguage("Chinese")!.Text).Keys
            );
            var errors = Resources
                .NamesOf<SceneObject>()
                .SelectMany(name => check.FindErrors($"templates/{name}.xml"))
                .DistinctBy(error => error.Message)
                .ToList();
            foreach (var error in errors)
                Console.WriteLine($"content/{error.File}({error.Line}): error: {error.Reason}");
            return errors.Count == 0 ? 0 : 1;
        }
        catch (EventKeyException taken)
        {
            Console.WriteLine($"src/Client: error: {taken.Message}");
            return 1;
        }
        finally
        {
            Stage.End();
            folder.Delete(recursive: true);
        }
    }
}
