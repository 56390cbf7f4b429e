namespace project.core.view;

using Hexmarch.Engine.Documents;
using project.core.view.elements;
using project.core.view.richtext;

/// <summary>A campaign's markup as a dialog. <see cref="CampaignView"/> fills it.</summary>
public sealed class CampaignDialog : DialogView
{
    private readonly GameLabel _titleLabel;
    private readonly ScrollView _scroll;

    public CampaignDialog()
    {
        AddClass("campaign-dialog");
        var frame = BuildFrame();
        frame.OnDismiss(Hide);
        _titleLabel = frame.Title;
        _scroll = frame.Body.Append(new ScrollView(), "dialog-list");
        Content = _scroll.Append(new BindableRichText(), "campaign-content");
        Content.RegisterAction(RichTextActions.Close, _ => Hide());
    }

    public BindableRichText Content { get; }

    public void Show(string title)
    {
        _titleLabel.text = title;
        _scroll.Offset = default;
        ShowDialog();
    }
}
