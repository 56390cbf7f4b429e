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
            List<FlowError> errors = [];
            _ = new FlowGraph(
                new(Path.GetFileNameWithoutExtension(file), File.ReadAllText(file), Find),
                AiScriptTools.MakeVocabulary(),
                errors
            );
            foreach (var error in errors)
                content.Errors.Add(new($"content/ai/{error.Graph}.flow", error.Line), error.Text);
        }

        string? Find(string name) =>
            Path.Combine(folder, $"{name}.flow") is var file && File.Exists(file) ? File.ReadAllText(file) : null;
    }
}
