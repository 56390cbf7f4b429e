namespace project.core.view;

using Hexmarch.Engine.Documents;
using project.core.view.elements;
using project.core.view.richtext;

/// <summary>Shows the markup of a campaign: as a page if it starts with a "page" tag, otherwise as a dialog.</summary>
public sealed class CampaignView(Element root)
{
    private CampaignPage? _page;
    private CampaignDialog? _dialog;
    private Action? _refresh;

    /// <param name="onAct">gets every action but "close", with its argument</param>
    /// <param name="claimState">answers for the slot of a reward: 1 is claimable, 2 is claimed</param>
    public void Show(string? markup, Action<string, string?>? onAct = null, Func<string, int>? claimState = null)
    {
        var nodes = RichTextParser.Parse(markup?.TrimStart());
        var host = nodes is [{ Tag: "page" or "dialog" } first, ..] ? first : null;
        var title = host?.Attr("title") ?? "";
        var body = host?.Children ?? nodes;
        if (host?.Tag == "page")
        {
            _page ??= root.Append(new CampaignPage());
            Fill(_page.Content, body, onAct, claimState);
            _page.Show(title);
        }
        else
        {
            _dialog ??= root.Append(new CampaignDialog());
            Fill(_dialog.Content, body, onAct, claimState);
            _dialog.Show(title);
        }
    }

    public void Hide()
    {
        _page?.Hide();
        _dialog?.Hide();
    }

    /// <summary>Renders what was shown last again, for example after a reward was claimed.</summary>
    public void Refresh() => _refresh?.Invoke();

    private void Fill(
        BindableRichText content,
        List<RichNode> body,
        Action<string, string?>? onAct,
        Func<string, int>? claimState
    )
    {
        content.SetActionHandler(onAct);
        content.SetClaimStateProvider(claimState);
        _refresh = () => content.SetNodes(body);
        Refresh();
    }
}
