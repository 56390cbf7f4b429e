namespace Hexmarch.Engine.Painting;

/// <summary>
/// Line-break opportunities: after spaces and hyphens, and between Chinese characters, but never before a comma.
/// </summary>
internal static class LineBreaks
{
    private const string NeverFirst = "，。、！？；：）】》」』〉”’…·,.!?;:)]}%‰℃";
    private const string NeverLast = "（【《「『〈“‘([{￥¥$";

    public static bool Between(int before, int after)
    {
        if (after is ' ' or '\u3000')
            return false;
        if (before is ' ' or '\u3000')
            return true;
        if (Contains(NeverFirst, after) || Contains(NeverLast, before))
            return false;
        return before == '-' && char.IsLetter((char)after) || IsSquare(before) || IsSquare(after);
    }

    /// <summary>A line may break around every full-width character.</summary>
    private static bool IsSquare(int character) =>
        character is >= 0x2E80 and < 0xD800 or >= 0xF900 and < 0xFFEF or > 0xFFFF;

    private static bool Contains(string signs, int character) => character < 0x10000 && signs.Contains((char)character);
}
