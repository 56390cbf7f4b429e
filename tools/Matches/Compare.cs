namespace Hexmarch.Matches;

/// <summary>
/// Finds the first difference between the reports that two peers wrote after a desync ("desync-FRAME.txt").
/// </summary>
public static class Compare
{
    private const int MostShown = 20;

    /// <summary>One frame of a report: its commands, and its objects if its state was kept.</summary>
    private sealed record Frame(int Number, string Drawn, List<string> Commands, Dictionary<string, string> Objects);

    public static void Print(string fileA, string fileB, TextWriter output)
    {
        foreach (var line in Explain(File.ReadAllLines(fileA), File.ReadAllLines(fileB)))
            output.WriteLine(line);
    }

    public static IEnumerable<string> Explain(string[] a, string[] b)
    {
        yield return $"A: {a.FirstOrDefault()}";
        yield return $"B: {b.FirstOrDefault()}";
        var inB = Frames(b).ToDictionary(frame => frame.Number);
        var common = Frames(a).Where(frame => inB.ContainsKey(frame.Number)).ToList();
        if (common.Count == 0)
        {
            yield return "The reports have no frame in common.";
            yield break;
        }

        var lastEqual = -1;
        foreach (var frame in common)
        {
            var differences = Differences(frame, inB[frame.Number]).ToList();
            if (differences.Count == 0)
            {
                if (frame.Objects.Count > 0)
                    lastEqual = frame.Number;
                continue;
            }
            yield return $"The first difference is in frame {frame.Number}:";
            foreach (var difference in differences.Take(MostShown))
                yield return $"  {difference}";
            if (differences.Count > MostShown)
                yield return $"  and {differences.Count - MostShown} more";
            yield return lastEqual < 0
                ? "No earlier state is in both reports."
                : $"The last state that is equal is that of frame {lastEqual}. The commands since then:";
            var since = common.Where(other => other.Number > lastEqual && other.Number <= frame.Number);
            foreach (var played in since)
            {
                foreach (var command in played.Commands)
                    yield return $"  frame {played.Number}: {command}";
            }
            yield break;
        }
        yield return $"Frames {common[0].Number} to {common[^1].Number} are equal.";
    }

    private static IEnumerable<string> Differences(Frame a, Frame b)
    {
        foreach (var command in a.Commands.Except(b.Commands))
            yield return $"only A has the command: {command}";
        foreach (var command in b.Commands.Except(a.Commands))
            yield return $"only B has the command: {command}";
        if (a.Drawn != b.Drawn && a.Drawn != "-1" && b.Drawn != "-1")
            yield return $"A has drawn {a.Drawn} random numbers, B {b.Drawn}";
        if (a.Objects.Count == 0 || b.Objects.Count == 0)
            yield break;
        foreach (var (name, values) in a.Objects)
        {
            if (!b.Objects.TryGetValue(name, out var others))
                yield return $"only A has {name} ({values})";
            else if (values != others)
                yield return $"{name}: {FirstDifference(values.Split(' '), others.Split(' '))}";
        }
        foreach (var (name, values) in b.Objects)
        {
            if (!a.Objects.ContainsKey(name))
                yield return $"only B has {name} ({values})";
        }
    }

    private static string FirstDifference(string[] a, string[] b)
    {
        var i = 0;
        while (i < a.Length && i < b.Length && a[i] == b[i])
            i++;
        var inA = i < a.Length ? a[i].Split('=') : ["nothing more", ""];
        var inB = i < b.Length ? b[i].Split('=') : ["nothing more", ""];
        return inA[0] == inB[0]
            ? $"{inA[0]} is {inA[1]} in A and {inB[1]} in B"
            : $"A has {string.Join(' ', inA)}, B has {string.Join(' ', inB)}";
    }

    private static List<Frame> Frames(string[] lines)
    {
        var frames = new List<Frame>();
        foreach (var line in lines.Skip(1))
        {
            var words = line.Split(' ', 3);
            if (words is ["frame", var number, var drawn])
                frames.Add(new(int.Parse(number), drawn.Split('=')[1], [], []));
            else if (line.StartsWith("command ", StringComparison.Ordinal))
                frames[^1].Commands.Add(line["command ".Length..]);
            else if (words.Length == 3)
                frames[^1].Objects[$"{words[0]} {words[1]}"] = words[2];
        }
        return frames;
    }
}
