namespace Hexmarch.Tests.Toolbox;

using System.Reflection;
using System.Text.RegularExpressions;
using System.Xml.Linq;

/// <summary>
/// What no program uses lies in the folder Toolbox of its layer, and nothing else does: so whoever reads or searches the
/// other folders sees the game.
/// </summary>
public sealed partial class ToolboxTests
{
    private static readonly string[] _programs =
    [
        "Hexmarch",
        "Hexmarch.Bindings",
        "Hexmarch.Content",
        "Hexmarch.Maps",
        "Hexmarch.Matches",
        "Hexmarch.Servers",
    ];

    internal static readonly string[] Layers =
    [
        "Hexmarch",
        "Hexmarch.Backend",
        "Hexmarch.Base",
        "Hexmarch.Client",
        "Hexmarch.Engine",
        "Hexmarch.Network",
        "Hexmarch.RoomHost",
        "Hexmarch.Schema",
        "Hexmarch.Shell",
        "Hexmarch.Simulation",
    ];

    [Fact]
    public void TheToolboxHoldsWhatNoProgramUses()
    {
        var layers = Layers.Select(Assembly.Load).ToList();
        var reached = Follow(layers);
        var files = layers.SelectMany(SourceFile.Of).ToList();
        var used = files.Where(file => file.Members.Exists(reached.Contains)).ToHashSet();
        var tools = _programs.Except(Layers).SelectMany(tool => SourceFile.Of(Assembly.Load(tool)));
        AddUsersOfConstants(files, used, tools);

        var moves = files
            .Where(file => file.Path.Contains("/Toolbox/") == used.Contains(file))
            .Select(file => used.Contains(file) ? $"{ReasonFor(file, reached)}\n  {MoveOut(file)}" : MoveIn(file))
            .Order()
            .ToList();
        Assert.True(
            moves.Count == 0,
            $"""
            {moves.Count} files lie on the wrong side of the folder Toolbox (docs/toolbox.md).
            No program uses a file that "moves in": use it, delete it or move it. Namespaces stay.
            {string.Join('\n', moves)}
            """
        );
    }

    private static ReachedCode Follow(List<Assembly> layers)
    {
        var reached = new ReachedCode(layers.Union(_programs.Select(Assembly.Load)));
        foreach (var program in _programs)
            reached.AddEntryPoint(Assembly.Load(program).EntryPoint!);

        var templates = UsedElements();
        var graphs = ContentFiles("*.flow")
            .SelectMany(file => StepName().Matches(File.ReadAllText(file)))
            .Select(match => match.Groups[1].Value)
            .ToHashSet();
        foreach (var type in layers.SelectMany(layer => layer.GetTypes()).Where(type => !type.IsAbstract))
        {
            var names = type.Assembly == typeof(Flow.FlowNode).Assembly ? graphs : templates;
            if (names.Contains(type.Name) || IsFoundByName(type))
                reached.AddNamed(type);
        }
        return reached;
    }

    /// <summary>The page of a scene is created by its name, and the menu looks for its parts itself.</summary>
    private static bool IsFoundByName(Type type) =>
        type.IsSubclassOf(typeof(project.game.page.MenuPart))
        || (
            type.Namespace == typeof(project.game.page.MainPage).Namespace
            && type.Name.EndsWith("Page", StringComparison.Ordinal)
            && File.Exists(Path.Combine(Places.Root, $"content/templates/Scenes/{type.Name[..^4]}.xml"))
        );

    /// <summary>The elements of all templates and documents. What a widget is made of counts only when one of them uses it.</summary>
    private static HashSet<string> UsedElements()
    {
        var elements = ContentFiles("*.xml").SelectMany(file => XDocument.Load(file).Descendants()).ToList();
        var widgets = elements
            .Where(element => element.Name == "Widget")
            .ToLookup(widget => widget.Attribute("Name")!.Value, widget => widget.Descendants());
        var found = new Queue<XElement>(elements.Where(element => !element.AncestorsAndSelf("Widget").Any()));
        var used = new HashSet<string>();
        while (found.TryDequeue(out var element))
        {
            if (!used.Add(element.Name.LocalName))
                continue;
            foreach (var part in widgets[element.Name.LocalName].SelectMany(parts => parts))
                found.Enqueue(part);
        }
        return used;
    }

    private static IEnumerable<string> ContentFiles(string pattern) =>
        Directory.EnumerateFiles(Path.Combine(Places.Root, "content"), pattern, SearchOption.AllDirectories);

    private static void AddUsersOfConstants(
        List<SourceFile> files,
        HashSet<SourceFile> used,
        IEnumerable<SourceFile> tools
    )
    {
        var unused = files
            .Where(file => !used.Contains(file))
            .ToDictionary(file => file, file => file.Constants.ToHashSet());
        var read = new Queue<SourceFile>(used.Concat(tools));
        while (read.TryDequeue(out var user))
        {
            var names = user.QualifiedNames.ToHashSet();
            foreach (var (file, _) in unused.Where(file => file.Value.Overlaps(names)).ToList())
            {
                unused.Remove(file);
                used.Add(file);
                read.Enqueue(file);
            }
        }
    }

    private static string ReasonFor(SourceFile file, ReachedCode reached)
    {
        var member = file.Members.Find(reached.Contains);
        if (member is null)
            return $"{file.Path}: its constants are used";
        var user = reached.UserOf(member);
        return $"{member.DeclaringType?.Name}.{member.Name} is used by "
            + (user is null ? "a content file" : $"{user.DeclaringType?.Name}.{user.Name}");
    }

    private static string MoveOut(SourceFile file) => $"git mv {file.Path} {file.Path.Replace("/Toolbox/", "/")}";

    private static string MoveIn(SourceFile file)
    {
        var parts = file.Path.Split('/', 3);
        return $"moves in: git mv {file.Path} {parts[0]}/{parts[1]}/Toolbox/{parts[2]}";
    }

    /// <summary>A line's first word, behind the exits that lead to it.</summary>
    [GeneratedRegex(@"^ *(?:[\w, ]+: *)?(\w+)\b(?![\w, ]*:)", RegexOptions.Multiline)]
    private static partial Regex StepName();
}
