namespace project.game.view;

using Hexmarch;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>Something that a number of trophies opens. Its texts are ready texts or keys.</summary>
/// <param name="Icon">a picture of Icons/Map</param>
/// <param name="Kind">a word for style classes</param>
public sealed record UnlockNodeInfo(
    int Trophy,
    string Name,
    string Icon = "",
    string Kind = "",
    string Category = "",
    string Description = ""
);

public sealed class UnlockVM(Action onClose)
{
    public Observable<string> Title { get; } = new("");
    public Observable<string> TrophyText { get; } = new("0");
    public Command CloseCommand { get; } = new(onClose);
}

/// <summary>The road of trophies: a row of what they open, lit as far as the player has come.</summary>
public sealed class UnlockPage : PageView
{
    public const string TemplateName = "UnlockPage";

    /// <summary>As the class "unlock-node" has it.</summary>
    private const float NodeWidth = 380;

    private readonly UnlockVM _vm;
    private readonly Element _track;
    private PageDialog? _description;

    public UnlockPage()
    {
        AddClass("unlock-page");
        _vm = new UnlockVM(Hide);
        LoadTemplate(TemplateName, _vm);
        _track = Part("unlock-track");
        BindSound(Part("close-btn"), SoundType.Click);
        ViewRoot.EnableDragScrollHorizontal(Part<ScrollView>("unlock-scroll"));
    }

    public static string NeedText(int trophies) => Texts.Translate("UNLOCK_NEED", trophies);

    public void Show(int currentTrophy, List<UnlockNodeInfo> nodes, Action? onClose = null)
    {
        _vm.Title.Value = ViewTools.L("UNLOCK_TITLE");
        _vm.TrophyText.Value = $"{currentTrophy}";
        _track.Clear();
        if (nodes.Count > 0)
            _track.Add(BuildTrack(currentTrophy, nodes));
        Show(onClose);
    }

    public override void Hide()
    {
        _description?.Remove();
        base.Hide();
    }

    private Element BuildTrack(int currentTrophy, List<UnlockNodeInfo> nodes)
    {
        var path = new Element { Class = "unlock-path" };
        AddBaseline(path, "unlock-baseline", toNode: nodes.Count - 1);
        AddBaseline(path, "unlock-baseline--on", toNode: nodes.FindLastIndex(node => node.Trophy <= currentTrophy));
        foreach (var node in nodes)
            path.Add(BuildNode(node, isReached: node.Trophy <= currentTrophy));
        return path;
    }

    private static void AddBaseline(Element path, string look, int toNode)
    {
        if (toNode < 1)
            return;
        var line = path.Append(look);
        line.Style.Left = NodeWidth / 2;
        line.Style.Width = toNode * NodeWidth;
    }

    private Element BuildNode(UnlockNodeInfo node, bool isReached)
    {
        var lit = isReached ? "on" : "off";
        var element = new Element { Class = $"unlock-node unlock-node--{lit}" };
        element.Append("unlock-dot-box").Append($"unlock-dot unlock-dot--{lit}");
        var card = element.Append("unlock-card");
        if (node.Category != "")
            card.Append(new GameLabel(node.Category), $"unlock-category unlock-category--{node.Kind}");
        var icon = card.Append($"unlock-icon unlock-icon--{node.Kind}").Append(new IconView(), "unlock-sign");
        if (node.Icon == "" || !icon.Load("Map", node.Icon))
            icon.Load("Interface", "lock");
        card.Append(new GameLabel(node.Name), "unlock-name");
        var status = isReached ? "UNLOCK_DONE" : NeedText(node.Trophy);
        card.Append(new GameLabel(status), $"unlock-status unlock-status--{lit}");
        if (node.Description != "")
        {
            card.AddClass("unlock-card--described");
            card.OnClick(SoundType.Click, () => ShowDescription(node));
        }
        return element;
    }

    private void ShowDescription(UnlockNodeInfo node)
    {
        _description?.Remove();
        _description = PageDialog.Describe(this, node.Name, node.Description);
    }
}
