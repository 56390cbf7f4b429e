namespace Hexmarch;

using MessagePack;

/// <summary>
/// A content bundle: named assets in one file, with the names of the bundles that it depends on. The content tool
/// writes bundles and the game reads them. An asset is copied out only when it is requested.
/// </summary>
public sealed class BundleFile
{
    private static ReadOnlySpan<byte> Magic => "HXB1"u8;
    private readonly Dictionary<string, ArraySegment<byte>> _assets = new(StringComparer.OrdinalIgnoreCase);

    public string Name { get; init; } = "";
    public List<string> Dependencies { get; } = [];

    /// <summary>Asset names in the order in which they were added.</summary>
    public IReadOnlyCollection<string> AssetNames => _assets.Keys;

    /// <summary>Case-insensitive; null when there is no such asset.</summary>
    public byte[]? Find(string asset) => _assets.TryGetValue(asset, out var bytes) ? bytes.ToArray() : null;

    public void Add(string asset, byte[] bytes)
    {
        if (!_assets.TryAdd(asset, bytes))
            throw new ArgumentException($"bundle \"{Name}\" has an asset \"{asset}\" already");
    }

    public byte[] ToFile()
    {
        var index = MessagePackSerializer.Serialize(
            new Index
            {
                Name = Name,
                Dependencies = [.. Dependencies],
                Assets = [.. _assets.Keys],
                Lengths = [.. _assets.Values.Select(bytes => bytes.Count)],
            }
        );
        var file = new MemoryStream();
        file.Write(Magic);
        file.Write(BitConverter.GetBytes(index.Length));
        file.Write(index);
        foreach (var bytes in _assets.Values)
            file.Write(bytes);
        return file.ToArray();
    }

    /// <summary>Throws <see cref="InvalidDataException"/> for anything that is not a whole bundle.</summary>
    public static BundleFile Read(byte[] file)
    {
        if (file.Length < 8 || !file.AsSpan().StartsWith(Magic))
            throw new InvalidDataException("this is no content bundle");
        var indexLength = BitConverter.ToInt32(file, 4);
        if (indexLength < 0 || indexLength > file.Length - 8)
            throw new InvalidDataException("the content bundle is cut off");
        Index index;
        try
        {
            index = MessagePackSerializer.Deserialize<Index>(
                file.AsMemory(8, indexLength),
                MessagePackSerializerOptions.Standard.WithSecurity(MessagePackSecurity.UntrustedData)
            );
        }
        catch (MessagePackSerializationException e)
        {
            throw new InvalidDataException("the content bundle's index is damaged", e);
        }
        // A damaged file can hold nulls where the declared types allow none.
        if (
            index is not { Name: not null, Dependencies: not null, Assets: not null, Lengths: not null }
            || index.Lengths.Length != index.Assets.Length
            || index.Assets.Concat(index.Dependencies).Any(name => name is null)
        )
        {
            throw new InvalidDataException("the content bundle's index is damaged");
        }

        var bundle = new BundleFile { Name = index.Name };
        bundle.Dependencies.AddRange(index.Dependencies);
        long at = 8 + indexLength;
        for (var i = 0; i < index.Assets.Length; i++)
        {
            var length = index.Lengths[i];
            if (length < 0 || at + length > file.Length)
                throw new InvalidDataException("the content bundle is cut off");
            bundle._assets[index.Assets[i]] = new(file, (int)at, length);
            at += length;
        }
        return bundle;
    }

    [MessagePackObject]
    public sealed class Index
    {
        [Key(0)]
        public string Name = "";

        [Key(1)]
        public string[] Dependencies = [];

        [Key(2)]
        public string[] Assets = [];

        [Key(3)]
        public int[] Lengths = [];
    }
}
