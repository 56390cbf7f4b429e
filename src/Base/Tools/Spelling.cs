namespace Hexmarch;

/// <summary>Suggests the word that was probably meant, for error messages about content.</summary>
public static class Spelling
{
    /// <summary>The known word with the smallest edit distance; none when all are too far away.</summary>
    public static string? Nearest(string word, IEnumerable<string> known)
    {
        string? best = null;
        var fewest = Math.Max(2, word.Length / 3) + 1;
        foreach (var candidate in known)
        {
            var distance = Distance(word, candidate);
            if (distance >= fewest)
                continue;
            best = candidate;
            fewest = distance;
        }
        return best;
    }

    /// <summary>", did you mean "archer"?", or nothing when no known word is near.</summary>
    public static string Hint(string word, IEnumerable<string> known) =>
        Nearest(word, known) is { } meant ? $", did you mean \"{meant}\"?" : "";

    /// <summary>The case-insensitive edit distance.</summary>
    private static int Distance(string a, string b)
    {
        var row = new int[b.Length + 1];
        for (var j = 0; j < row.Length; j++)
            row[j] = j;
        for (var i = 1; i <= a.Length; i++)
        {
            var diagonal = row[0];
            row[0] = i;
            for (var j = 1; j <= b.Length; j++)
            {
                var change = diagonal + (char.ToLowerInvariant(a[i - 1]) == char.ToLowerInvariant(b[j - 1]) ? 0 : 1);
                diagonal = row[j];
                row[j] = Math.Min(change, Math.Min(row[j], row[j - 1]) + 1);
            }
        }
        return row[^1];
    }
}
