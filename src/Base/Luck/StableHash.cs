namespace Hexmarch;

/// <summary>A text's hash that is the same in every process (the platform's own is salted anew each time).</summary>
public static class StableHash
{
    public static int Of(ReadOnlySpan<char> text)
    {
        var hash = 2166136261u;
        foreach (var letter in text) hash = unchecked((hash ^ letter) * 16777619u);
        return unchecked((int)hash);
    }
}
