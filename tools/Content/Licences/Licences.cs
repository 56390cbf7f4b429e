namespace Hexmarch.Content;

using System.Text.RegularExpressions;
using System.Xml.Linq;

/// <summary>The terms of all libraries in a published folder, as their packages state them. Most ask to be in every copy.</summary>
public static partial class Licences
{
    /// <param name="program">the program's .deps.json, which lists its libraries</param>
    /// <param name="packages">the folder of all packages of this machine</param>
    public static string Collect(string program, string packages)
    {
        var libraries = Json.Parse(File.ReadAllText(program))["libraries"];
        var terms = libraries
            .Keys.Where(library => libraries[library]["type"].Text is "package" or "runtimepack")
            .Select(library => library.Replace("runtimepack.", "").ToLowerInvariant())
            .Select(library => TermsOf(Path.Combine(packages, library)))
            .GroupBy(library => library.Terms, library => library.Name);
        return string.Join(
            $"\n\n{new string('=', 80)}\n\n",
            terms.Select(group => $"{string.Join('\n', group)}\n\n{group.Key}")
        );
    }

    private static (string Name, string Terms) TermsOf(string package)
    {
        var about = XDocument.Load(Directory.EnumerateFiles(package, "*.nuspec").Single());
        string Read(string name) =>
            about.Descendants().FirstOrDefault(element => element.Name.LocalName == name)?.Value.Trim() ?? "";

        List<string> TextsOf(Regex name) =>
            [
                .. Directory
                    .EnumerateFiles(package, "*", SearchOption.AllDirectories)
                    .Where(file => name.IsMatch(Path.GetFileName(file)))
                    .Order()
                    .Select(file => File.ReadAllText(file).Trim()),
            ];

        var name = $"{Read("id")} {Read("version")}, {(Read("copyright") is "" ? Read("authors") : Read("copyright"))}";
        var licence = TextsOf(Licence());
        if (licence.Count == 0)
            licence.Add(StandardLicences.Find(Read("id"), Read("license")));
        return (name, string.Join("\n\n", licence.Concat(TextsOf(Notices()))));
    }

    [GeneratedRegex("^licen[cs]e", RegexOptions.IgnoreCase)]
    private static partial Regex Licence();

    [GeneratedRegex("^third-?party-?notices", RegexOptions.IgnoreCase)]
    private static partial Regex Notices();
}
