namespace project.core.view;

using Hexmarch;
using Hexmarch.Engine.Documents;

/// <summary>The icon of an item, a currency or a reward, with a number badge and a claim state.</summary>
public sealed class Item : Element
{
    private const int HighlightInterval = 33;
    private const float GlossStart = -60;
    private const float GlossStep = 3;
    private const float GlossOverrun = 30;
    private const float AssumedWidth = 150;

    private readonly IconView _icon;
    private readonly Element _numberContainer;
    private readonly GameLabel _numberLabel;
    private Element? _border;
    private Element? _claimed;

    public Item()
    {
        AddClass("item-root");
        _icon = this.Append(new IconView(), "item-icon");
        _numberContainer = this.Append(new Element { IsDisplayed = false }, "item-number");
        _numberLabel = _numberContainer.Append(new GameLabel(), "item-number-text");
    }

    public void SetData(string type, string key, int number)
    {
        LoadIcon(type, key);
        SetNumber(number);
    }

    /// <summary>Shows content/icons/TYPE/KEY. Without such a picture the icon stays as it is.</summary>
    public void LoadIcon(string type, string key) => _icon.Load(type, key);

    /// <summary>A number below 1 hides the badge.</summary>
    public void SetNumber(int number)
    {
        _numberContainer.IsDisplayed = number > 0;
        _numberLabel.text = $"{number}";
    }

    public void SetReward(Json reward)
    {
        var number = reward["number"].Int;
        if (reward["type"].Text == "user")
        {
            SetData("Data", reward["data"]["key"].Text, number);
            SetName(reward["data"]["name"].Text);
        }
        else
        {
            SetData(reward["type"].Text, reward["id"].Text, number);
        }
    }

    /// <summary>What is claimed stays claimed: false changes nothing.</summary>
    public void SetClaimed(bool claimed)
    {
        if (claimed && _claimed is null)
        {
            _claimed = this.Append("item-claimed");
            _claimed.Append(new GameLabel("BTN_CLAIMED"), "item-claimed-text");
        }
    }

    public void SetClaimable(bool claimable)
    {
        _border?.Remove();
        _border = null;
        _icon.Style.Opacity = null;
        if (claimable)
        {
            _border = this.Append("item-claimable-border");
            StartHighlight(_border, _border.Append("item-claimable-gloss"));
        }
    }

    protected override void Read(ElementAttributes attributes)
    {
        base.Read(attributes);
        SetData(attributes.Text("item-type", "Data"), attributes.Text("item-key"), attributes.Value("item-number", 0));
    }

    /// <summary>The style sheet decides when the name is shown: under the pointer, or always.</summary>
    private void SetName(string name)
    {
        Find(withClass: "item-name")?.Remove();
        if (name != "")
        {
            var holder = this.Append("item-name");
            holder.Append(new GameLabel(name), "item-name-text");
            holder.IgnorePointer();
        }
    }

    // The steps run on the border, and so end when it is removed.
    private void StartHighlight(Element border, Element gloss)
    {
        border.IgnorePointer();
        var phase = 0f;
        var position = GlossStart;
        border.Every(HighlightInterval, Step, after: 0);

        void Step()
        {
            phase += 0.05f;
            var pulse = MathF.Sin(2 * phase);
            border.Style.Opacity = 0.875f + 0.125f * pulse;
            _icon.Style.Opacity = 0.9f + 0.1f * pulse;

            var width = Width > 0 ? Width : AssumedWidth;
            position += GlossStep;
            if (position > width + GlossOverrun)
                position = GlossStart;
            gloss.Style.Translate = (position, position - 0.3f * width);
        }
    }
}
