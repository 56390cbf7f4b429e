namespace Hexmarch.Tests.Toolbox;

using System.Reflection;
using System.Reflection.Metadata;
using System.Reflection.Metadata.Ecma335;
using System.Text.RegularExpressions;

/// <summary>A source file and what it declares, as the compiler noted it in the debug information.</summary>
internal sealed partial record SourceFile(string Path, List<MemberInfo> Members)
{
    /// <summary>Where the compiler notes the file of a type without any code, such as an enum.</summary>
    private static readonly Guid _typeDocuments = new("932E74BC-DBA9-4478-8D46-0F32A7BAB3D3");

    public string Text { get; } = File.ReadAllText(System.IO.Path.Combine(Places.Root, Path));

    /// <summary>"Name.Constant" for each constant: the compiler copies the values, so no code refers to them.</summary>
    public IEnumerable<string> Constants =>
        Members
            .Select(member => member as Type ?? member.DeclaringType!)
            .Distinct()
            .SelectMany(type => type.GetNestedTypes(BindingFlags.Public | BindingFlags.NonPublic).Append(type))
            .Where(type => !type.IsEnum)
            .SelectMany(type => type.GetFields(BindingFlags.Static | BindingFlags.Public | BindingFlags.NonPublic))
            .Where(constant => constant.IsLiteral && Regex.IsMatch(Text, $@"\b{constant.Name}\b"))
            .Select(constant => $"{constant.DeclaringType!.Name}.{constant.Name}");

    public IEnumerable<string> QualifiedNames => QualifiedName().Matches(Text).Select(match => match.Groups[1].Value);

    public static IEnumerable<SourceFile> Of(Assembly assembly)
    {
        using var symbols = File.OpenRead(System.IO.Path.ChangeExtension(assembly.Location, ".pdb"));
        using var provider = MetadataReaderProvider.FromPortablePdbStream(symbols);
        var reader = provider.GetMetadataReader();
        return DeclarationsOf(reader, assembly.ManifestModule)
            .Where(declared => !declared.File.IsNil)
            .GroupBy(declared => PathOf(reader, declared.File), declared => declared.Member)
            .Where(file => !file.Key.Contains("/obj/"))
            .Select(file => new SourceFile(file.Key, [.. file]))
            .ToList();
    }

    private static string PathOf(MetadataReader reader, DocumentHandle file) =>
        System.IO.Path.GetRelativePath(Places.Root, reader.GetString(reader.GetDocument(file).Name));

    private static IEnumerable<(DocumentHandle File, MemberInfo Member)> DeclarationsOf(
        MetadataReader reader,
        Module module
    )
    {
        foreach (var handle in reader.MethodDebugInformation)
        {
            var method = reader.GetMethodDebugInformation(handle);
            var file = method.Document;
            if (file.IsNil && !method.SequencePointsBlob.IsNil)
                file = method.GetSequencePoints().First().Document;
            if (!file.IsNil)
                yield return (file, module.ResolveMethod(MetadataTokens.GetToken(handle.ToDefinitionHandle()))!);
        }

        foreach (var information in reader.CustomDebugInformation.Select(reader.GetCustomDebugInformation))
        {
            if (reader.GetGuid(information.Kind) != _typeDocuments)
                continue;
            var type = module.ResolveType(MetadataTokens.GetToken(information.Parent));
            var files = reader.GetBlobReader(information.Value);
            while (files.RemainingBytes > 0)
                yield return (MetadataTokens.DocumentHandle(files.ReadCompressedInteger()), type);
        }
    }

    // Looks ahead, so that "A.B.C" gives "A.B" and "B.C".
    [GeneratedRegex(@"\b(?=(\w+\.\w+)\b)")]
    private static partial Regex QualifiedName();
}
