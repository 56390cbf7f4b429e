namespace Hexmarch.Content;

using Hexmarch.Flow;
using Kiv;

/// <summary>The graphs of computer players are built as a match builds them.</summary>
public static class GraphsAreSound
{
    public static void Check(ContentBuild content)
    {
        var folder = Path.Combine(content.Folder, "ai");
        if (!Directory.Exists(folder))
            return;
        foreach (var file in Directory.EnumerateFiles(folder, "*.flow").Order(StringComparer.Ordinal))
        {
            List<FlowMistake> mistakes = [];
            _ = new FlowGraph(
                new(Path.GetFileNameWithoutExtension(file), File.ReadAllText(file), Find),
                AiScriptTools.MakeWords(),
                mistakes
            );
            foreach (var mistake in mistakes)
                content.Mistakes.Add(new($"content/ai/{mistake.Graph}.flow", mistake.Line), mistake.Text);
        }

        string? Find(string name) =>
            Path.Combine(folder, $"{name}.flow") is var file && File.Exists(file) ? File.ReadAllText(file) : null;
    }
}
