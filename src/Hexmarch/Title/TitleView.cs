/*
 * Fills the title document with the game's name in two lines and its version, starts the menu
 * music, and fits the panel to the window in each frame. Write makes a label of each letter,
 * hidden at first, and schedules its appearance.
 */
namespace Hexmarch.Title;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;

/// <summary>The game's name: its letters come up one after the other.</summary>
public sealed class TitleView : Component
{
    private static readonly Vector2 Reference = new(1920, 1080);

    public PanelSettings? panel;

    protected override void WhenCreated()
    {
        var root = SceneObject.Get<Document>()!.Root!;
        root.AddStyleSheet(Resources.Load<StyleSheet>("title")!);
        Write(root.Find("name")!, AppNameManager.GetName(AppNameSettings.AppNameLanguage.China), "title-letter", 200);
        Write(
            root.Find("second-name")!,
            AppNameManager.GetName(AppNameSettings.AppNameLanguage.English).ToUpperInvariant(),
            "title-small-letter",
            700
        );
        root.Find<Label>("version")!.Text = GameCenter.GetVersion();
        GameCenter.single.PlayBGM(BuiltIn.Load<SoundClip>("menu"));
    }

    /// <summary>The page keeps its measures on every window.</summary>
    protected override void EachFrame()
    {
        var across = GameWindow.Size.X / Reference.X;
        var down = GameWindow.Size.Y / Reference.Y;
        // The smaller ratio keeps the whole page inside the window: at 1920 by 540 the ratios are
        // 1 and 0.5, so the scale is 0.5.
        panel!.Scale = MathF.Min(across, down);
    }

    private static void Write(Element line, string text, string look, int begin)
    {
        for (var i = 0; i < text.Length; i++)
        {
            var letter = new Label(text[i].ToString()) { Class = $"{look} title-hidden" };
            line.Add(letter);
            // With a begin of 200 the letters show at 200, 290, 380 and so on. Removing only this
            // class leaves the look in place.
            letter.After(begin + i * 90, () => letter.RemoveClass("title-hidden"));
        }
    }
}
