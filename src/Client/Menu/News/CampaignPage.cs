namespace project.core.view;

using Hexmarch.Engine.Documents;
using project.core.view.elements;
using project.core.view.richtext;

/// <summary>A campaign's markup as a full page. <see cref="CampaignView"/> fills it.</summary>
public sealed class CampaignPage : PageView
{
    private readonly PageHeader _header;
    private readonly ScrollView _scroll;

    public CampaignPage()
    {
        AddClass("campaign-page");
        var panel = this.Append("page-panel");
        RegisterPanel(panel);
        _header = panel.Append(new PageHeader("", Hide));
        _scroll = panel.Append(new ScrollView(), "campaign-scroll");
        Content = _scroll.Append(new BindableRichText(), "campaign-content");
        Content.RegisterAction(RichTextActions.Close, _ => Hide());
    }

    public BindableRichText Content { get; }

    public void Show(string title, Action? onClose = null)
    {
        _header.Title.text = title;
        _scroll.Offset = default;
        Show(onClose);
    }
}
