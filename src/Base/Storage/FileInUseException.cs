namespace Hexmarch;

/// <summary>A file can be neither read nor replaced, mostly because another program has it open. It is as it was.</summary>
public sealed class FileInUseException(string path, Exception cause)
    : IOException($"{path} is in use: {cause.Message}", cause)
{
    public string Path { get; } = path;
}
