namespace Hexmarch.Tests;

using System.Numerics;
using Kiv;

// Reading and pressing what the screen says, in canvases and documents alike.
public abstract partial class TestScene
{
    private readonly List<string> _allowedFaults = [];

    /// <summary>Faults of the layout check with this text in them are meant: a running text, a player's Chinese name.</summary>
    protected void AllowLayoutFault(string fragment) => _allowedFaults.Add(fragment);

    /// <summary>Every text that can be read now.</summary>
    protected static List<string> TextsOnScreen() => [.. new ScreenContent().Texts];

    /// <summary>Whether this text, or the text of this key, can be read now.</summary>
    protected static bool Shows(string textOrKey) => TextsOnScreen().Contains(NodeTexts.Local(textOrKey));

    /// <summary>The pixel of the topmost thing that says this, has it as its tooltip, or is named so.</summary>
    protected static Vector2 PlaceOf(string textOrKey)
    {
        var text = NodeTexts.Local(textOrKey);
        var screen = new ScreenContent();
        var inSight = screen.Items.FindAll(item => !item.Seen(item.Bounds).IsEmpty);
        var found =
            inSight.FindLast(item => item.Text == text || item.Tip == text)
            ?? inSight.FindLast(item => item.Name == textOrKey);
        Assert.True(found is not null, $"nothing says \"{text}\", only: {string.Join(" | ", screen.Texts)}");
        return ScreenContent.Middle(found.Seen(found.Bounds));
    }

    /// <summary>Clicks it with the pointer, and waits for what that opens or closes.</summary>
    protected void ClickOn(string textOrKey)
    {
        Click(PlaceOf(textOrKey));
        Run(0.3f);
    }
}
