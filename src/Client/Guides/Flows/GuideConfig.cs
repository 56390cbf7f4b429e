namespace project.core.view;

using Hexmarch;

/// <summary>The guides of the game by key. Start-up fills it; pages show a guide through their guide component.</summary>
public static class GuideConfig
{
    /// <param name="key">names the step, and the element that it points at</param>
    /// <param name="nameKey">the text key of the title or the speaker; may be empty</param>
    /// <param name="descKey">the text key of what the step says</param>
    public readonly record struct GuideStepData(string key, string nameKey, string descKey);

    public readonly record struct GuideEntry(string key, GuideMode mode, GuideStepData[] steps);

    private static readonly Dictionary<string, GuideEntry> _entries = [];
    private static readonly HashSet<string> _persistKeys = [];

    /// <param name="persist">a player who has finished the guide never sees it again; cannot be taken back</param>
    public static void Register(string key, GuideMode mode, GuideStepData[] steps, bool persist)
    {
        _entries[key] = new(key, mode, steps);
        if (persist)
            _persistKeys.Add(key);
    }

    public static GuideStepData Step(string key, string nameKey, string descKey) => new(key, nameKey, descKey);

    public static GuideEntry? Get(string key) => _entries.TryGetValue(key, out var entry) ? entry : null;

    public static bool ShouldPersist(string key) => _persistKeys.Contains(key);

    /// <summary>Null for a key that is not registered.</summary>
    public static GuideStep[]? GetSteps(string key, GuideMode? modeOverride = null) =>
        Get(key) is { } entry ? ToSteps(entry, modeOverride ?? entry.mode) : null;

    /// <summary>The steps as <c>GuideItem</c> records, in the present language. With "descKey" a tip can follow a change of language.</summary>
    public static Json ToJSONArray(GuideEntry entry) =>
        Json.List(
            entry.steps.Select(step =>
                Json.Object()
                    .With("key", step.key)
                    .With("name", Loc(step.nameKey))
                    .With("desc", Loc(step.descKey))
                    .With("descKey", step.descKey)
            )
        );

    private static GuideStep[] ToSteps(GuideEntry entry, GuideMode mode) =>
        [
            .. entry.steps.Select(step => new GuideStep
            {
                key = step.key,
                action = mode,
                target = step.key,
                title = Loc(step.nameKey),
                desc = Loc(step.descKey),
                speaker = Loc(step.nameKey),
                btnText = ViewTools.L(GuideView.AcknowledgeKey),
            }),
        ];

    private static string Loc(string key) => key == "" ? "" : Texts.Find(key);
}
