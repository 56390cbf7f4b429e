namespace Hexmarch.Tests.Toolbox;

using System.Reflection;

/// <summary>
/// The folders of the client have one order, and each uses only those below it: whoever changes one need not read what lies
/// above.
/// </summary>
public sealed class FolderOrderTests
{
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

    [Fact]
    public void EachFolderUsesOnlyThoseBelowIt()
    {
        var files = SourceFile.Of(Assembly.Load("Hexmarch.Client")).Where(file => FolderOf(file) != "Toolbox").ToList();
        Assert.Equal(Order.SelectMany(line => line).Order(), files.Select(FolderOf).Distinct().Order());

        // A type in parts lies in several folders, and each of its members in one.
        var foldersOf = files
            .SelectMany(file => DeclaredIn(file).Select(declared => (declared, Folder: FolderOf(file))))
            .ToLookup(entry => entry.declared, entry => entry.Folder);
        var faults = (
            from file in files
            from used in UsedIn(file).Distinct()
            let folders = foldersOf[used]
            where folders.Any() && !folders.Any(folder => MayUse(FolderOf(file), folder))
            select $"{file.Path} uses {used} of {folders.First()}"
        )
            .Order()
            .ToList();
        Assert.True(
            faults.Count == 0,
            $"""
            A folder of src/Client uses only what lies below it (docs/architecture.md). Hand it what it needs, let what lies above
            listen to it, or move the file.
            {string.Join('\n', faults)}
            """
        );
    }

    private static string FolderOf(SourceFile file) => file.Path.Split('/')[2];

    private static bool MayUse(string folder, string used) => folder == used || LevelOf(used) < LevelOf(folder);

    private static int LevelOf(string folder) => Array.FindIndex(Order, line => line.Contains(folder));

    private static IEnumerable<object> DeclaredIn(SourceFile file) =>
        file.Members.SelectMany(WithType).Concat<object>(file.Constants);

    /// <summary>The compiler copies the values of constants, so only the text tells who uses one.</summary>
    private static IEnumerable<object> UsedIn(SourceFile file) =>
        file.Members.SelectMany(UsedBy).SelectMany(WithType).Concat<object>(file.QualifiedNames);

    private static IEnumerable<MemberInfo> UsedBy(MemberInfo member)
    {
        // One without any code, such as an interface.
        if (member is Type type)
            return type.GetMethods().SelectMany(UsedBy);
        var method = (MethodBase)member;
        var owner = method.DeclaringType!;
        return
        [
            .. CompiledCode.MembersIn(method).Select(found => found.Used),
            .. method.GetParameters().Select(parameter => parameter.ParameterType),
            (method as MethodInfo)?.ReturnType ?? typeof(void),
            .. owner.GetInterfaces(),
            owner.BaseType ?? typeof(object),
        ];
    }

    /// <summary>A type has no place of its own in the debug information if it has any code: its methods tell.</summary>
    private static IEnumerable<MemberInfo> WithType(MemberInfo member) =>
        member is Type type
            ? [type.IsGenericType ? type.GetGenericTypeDefinition() : type, .. type.GenericTypeArguments]
            : [member, .. WithType(member.DeclaringType!)];
}
