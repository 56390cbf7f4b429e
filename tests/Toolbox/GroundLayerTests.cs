namespace Hexmarch.Tests.Toolbox;

using System.Reflection;

/// <summary>
/// All features of the client stand on its folders Profile and Shared, and all pages on Battle with Skills and Terrain. None of
/// these knows what stands on it: whoever changes one there need not read the rest.
/// </summary>
public sealed class GroundLayerTests
{
    private const string Client = "src/Client/";
    private const string Toolbox = "Toolbox/";

    private readonly List<SourceFile> _files = [.. SourceFile.Of(Assembly.Load("Hexmarch.Client"))];

    [Theory]
    [InlineData("Profile")]
    [InlineData("Shared", "Profile")]
    [InlineData("Skills", "Shared", "Profile")]
    [InlineData("Terrain", "Shared", "Profile")]
    [InlineData("Battle", "Skills", "Terrain", "Shared", "Profile")]
    public void TheGroundUsesNoFeature(string folder, params string[] below)
    {
        HashSet<string> allowed = [folder, .. below];
        var foldersOf = _files
            .SelectMany(file => file.Members.SelectMany(WithType).Select(member => (member, Folder: FolderOf(file))))
            .ToLookup(declared => Id(declared.member), declared => declared.Folder);

        var faults = (
            from file in _files
            where file.Path.StartsWith($"{Client}{folder}/", StringComparison.Ordinal)
            from member in file.Members
            from used in UsedBy(member)
            let folders = foldersOf[Id(used)]
            where folders.Any() && !folders.Any(allowed.Contains)
            select $"{file.Path}: {member.DeclaringType?.Name}.{member.Name} uses {Name(used)} of {folders.First()}"
        )
            .Concat(UsedConstants(folder, allowed))
            .Distinct()
            .Order()
            .ToList();
        Assert.True(
            faults.Count == 0,
            $"""
            {Client}{folder} uses only what lies below it (docs/architecture.md). Hand it what it needs, or move the file.
            {string.Join('\n', faults)}
            """
        );
    }

    /// <summary>The compiler copies their values, so only the text tells.</summary>
    private IEnumerable<string> UsedConstants(string folder, HashSet<string> allowed) =>
        from file in _files
        where !allowed.Contains(FolderOf(file))
        from constant in file.Constants
        from user in _files
        where FolderOf(user) == folder && user.Text.Contains(constant)
        select $"{user.Path}: uses {constant} of {FolderOf(file)}";

    /// <summary>What lies in the folder Toolbox counts as if it lay outside, where the others may use it.</summary>
    private static string FolderOf(SourceFile file) => file.Path[Client.Length..].Replace(Toolbox, "").Split('/')[0];

    /// <summary>A type has no place of its own in the debug information if it has any code: its methods tell.</summary>
    private static IEnumerable<MemberInfo> WithType(MemberInfo member) =>
        member.DeclaringType is { } type ? [member, type] : [member];

    private static IEnumerable<MemberInfo> UsedBy(MemberInfo member)
    {
        if (member is not MethodBase method)
            return [];
        var signature = method.GetParameters().Select(parameter => parameter.ParameterType);
        var type = method.DeclaringType!;
        return
        [
            .. CompiledCode.MembersIn(method).Select(found => found.Used).SelectMany(WithType),
            .. signature,
            .. type.GetInterfaces(),
            .. type.BaseType is { } parent ? [parent] : Type.EmptyTypes,
        ];
    }

    /// <summary>The same for a generic member and for each use of it.</summary>
    private static (Module, int) Id(MemberInfo member) => (member.Module, member.MetadataToken);

    private static string Name(MemberInfo member) =>
        member is Type ? member.Name : $"{member.DeclaringType?.Name}.{member.Name}";
}
