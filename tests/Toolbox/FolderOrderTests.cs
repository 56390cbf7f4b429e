namespace Hexmarch.Tests.Toolbox;

using System.Reflection;

/// <summary>
/// The folders of the client have one order, and each uses only those below it: whoever changes one need not read what lies
/// above.
/// </summary>
public sealed class FolderOrderTests
{
    private const string Client = "src/Client/";
    private const string Toolbox = "Toolbox/";

    /// <summary>From the ground up. Those of one line do not use each other.</summary>
    private static readonly string[][] Order =
    [
        ["Profile"],
        ["Shared"],
        ["Skills", "Terrain"],
        ["Battle"],
        ["Guides"],
        ["Common"],
        ["Workshop", "Editor"],
        ["Together", "Castle"],
        ["Match"],
        ["Menu"],
        ["StartUp"],
    ];

    private readonly List<SourceFile> _files = [.. SourceFile.Of(Assembly.Load("Hexmarch.Client"))];

    [Fact]
    public void EachFolderUsesOnlyThoseBelowIt()
    {
        var users = _files.Where(file => !file.Path.StartsWith(Client + Toolbox, StringComparison.Ordinal)).ToList();
        Assert.Equal(Order.SelectMany(line => line).Order(), users.Select(FolderOf).Distinct().Order());

        var faults = users
            .SelectMany(file => UsedMembers(file).Concat(UsedConstants(file)).Concat(UsedTypes(file)))
            .Distinct()
            .Order()
            .ToList();
        Assert.True(
            faults.Count == 0,
            $"""
            A folder of {Client} uses only what lies below it (docs/architecture.md). Hand it what it needs, let what lies above
            listen to it, or move the file.
            {string.Join('\n', faults)}
            """
        );
    }

    private static bool MayUse(string folder, string used) => folder == used || LevelOf(used) < LevelOf(folder);

    /// <summary>What the Toolbox has for no folder in particular lies above all.</summary>
    private static int LevelOf(string folder)
    {
        var level = Array.FindIndex(Order, line => line.Contains(folder));
        return level < 0 ? Order.Length : level;
    }

    private IEnumerable<string> UsedMembers(SourceFile file) =>
        from member in file.Members
        from used in UsedBy(member)
        let folders = FoldersOf[Id(used)]
        where folders.Any() && !folders.Any(folder => MayUse(FolderOf(file), folder))
        select $"{file.Path}: {member.DeclaringType?.Name}.{member.Name} uses {Name(used)} of {folders.First()}";

    /// <summary>
    /// Those of fields, signatures and parents. Nothing tells where the fields of a type in parts lie, so each of its folders counts.
    /// </summary>
    private IEnumerable<string> UsedTypes(SourceFile file) =>
        from type in file.Members.SelectMany(WithType).OfType<Type>().Distinct()
        from used in TypesIn(type)
        let folders = FoldersOf[Id(used)]
        where folders.Any() && !FoldersOf[Id(type)].Any(own => folders.Any(folder => MayUse(own, folder)))
        select $"{file.Path}: {type.Name} uses {used.Name} of {folders.First()}";

    /// <summary>The compiler copies their values, so only the text tells.</summary>
    private IEnumerable<string> UsedConstants(SourceFile file) =>
        from name in file.QualifiedNames
        let folders = FoldersOfConstants[name]
        where folders.Any() && !folders.Any(folder => MayUse(FolderOf(file), folder))
        select $"{file.Path}: uses {name} of {folders.First()}";

    /// <summary>A type in parts lies in several folders, and each of its members in one.</summary>
    private ILookup<(Module, int), string> FoldersOf =>
        field ??= _files
            .SelectMany(file => file.Members.SelectMany(WithType).Select(member => (member, Folder: FolderOf(file))))
            .ToLookup(declared => Id(declared.member), declared => declared.Folder);

    private ILookup<string, string> FoldersOfConstants =>
        field ??= _files
            .SelectMany(file => file.Constants.Select(constant => (constant, Folder: FolderOf(file))))
            .ToLookup(declared => declared.constant, declared => declared.Folder);

    /// <summary>What lies in the folder Toolbox counts as if it lay outside, where the others may use it.</summary>
    private static string FolderOf(SourceFile file) => file.Path[Client.Length..].Replace(Toolbox, "").Split('/')[0];

    /// <summary>A type has no place of its own in the debug information if it has any code: its methods tell.</summary>
    private static IEnumerable<MemberInfo> WithType(MemberInfo member) =>
        member.DeclaringType is { } type ? [member, type] : [member];

    private static IEnumerable<MemberInfo> UsedBy(MemberInfo member) =>
        member is MethodBase method
            ? CompiledCode.MembersIn(method).Select(found => found.Used).SelectMany(WithType)
            : [];

    private static IEnumerable<Type> TypesIn(Type type)
    {
        const BindingFlags Own =
            BindingFlags.Instance
            | BindingFlags.Static
            | BindingFlags.Public
            | BindingFlags.NonPublic
            | BindingFlags.DeclaredOnly;
        var fields = type.GetFields(Own).Select(field => field.FieldType);
        var parameters = type.GetMethods(Own)
            .SelectMany(method => method.GetParameters().Append(method.ReturnParameter))
            .Select(parameter => parameter.ParameterType);
        return fields.Concat(parameters).Concat(type.GetInterfaces()).Append(type.BaseType ?? type).SelectMany(Parts);
    }

    /// <summary>A list of buildings is a list and a building.</summary>
    private static IEnumerable<Type> Parts(Type type) =>
        type.HasElementType ? Parts(type.GetElementType()!)
        : type.IsGenericParameter ? []
        : type.GetGenericArguments().SelectMany(Parts).Append(type);

    /// <summary>The same for a generic member and for each use of it.</summary>
    private static (Module, int) Id(MemberInfo member) => (member.Module, member.MetadataToken);

    private static string Name(MemberInfo member) =>
        member is Type ? member.Name : $"{member.DeclaringType?.Name}.{member.Name}";
}
