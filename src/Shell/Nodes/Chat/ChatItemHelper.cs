namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine.Canvases;

/// <summary>A message bubble that sizes itself to its text.</summary>
public class ChatItemHelper : NodeHelper
{
    /// <summary>The node's own when it is not set.</summary>
    public RectNode? rect;

    /// <summary>The bubble's background.</summary>
    public RectNode? imageRect;
    public RectNode? textRect;
    public Text? text;
    public int maxWidth;
    public int lineHeight;
    public int minHeight;

    /// <summary>What the message needs beyond the bubble's height.</summary>
    public int offsetHeight;
    public float horizontalPadding;
    public float verticalPadding;
    public SelectKey textKey = SelectKey.None;

    public override void SetData(Json json)
    {
        base.SetData(json);
        BindData(MessageText());
    }

    public override void BindData(string value)
    {
        if (text is null)
            return;
        text.Content = value;
        if (maxWidth <= 0)
            return;
        var length = text.PreferredWidth;
        var size = new Vector2(Math.Min(length, maxWidth), Math.Max(1, MathF.Ceiling(length / maxWidth)) * lineHeight);
        textRect?.Resize(size);
        imageRect?.Resize(size + 2 * new Vector2(horizontalPadding, verticalPadding));
        (rect ?? OwnRect).Height = GetHeight();
    }

    public float GetHeight() => Math.Max((imageRect?.Height ?? 0) + offsetHeight, minHeight);

    public void Refresh() => BindData(text?.Content ?? "");

    public void Show() => SceneObject.Active = true;

    public void Hide() => SceneObject.Active = false;

    protected virtual string MessageText() => Pick(textKey).Text;
}

/// <summary>A bubble that puts a tag, such as the sender, before the message.</summary>
public class ChatTextHelper : ChatItemHelper
{
    public SelectKey tagKey = SelectKey.None;

    /// <summary>"{0}" is the tag, "{1}" the message.</summary>
    public string format = "{0} {1}";

    protected override string MessageText() => NodeTexts.Format(format, Pick(tagKey).Text, base.MessageText());
}
