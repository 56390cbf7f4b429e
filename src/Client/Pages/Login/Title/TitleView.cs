namespace Hexmarch.Title;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>The game's name: the letters below this object come up one after the other.</summary>
public sealed class TitleView : Component
{
    private const string HiddenClass = "title-hidden";
    private const float SecondsALetter = 0.07f;

    protected override void WhenStarted() => CallLater("letter", ShowNextLetter, after: 0.2f, every: SecondsALetter);

    // It goes on looking: another language brings more letters.
    private void ShowNextLetter() =>
        SceneObject
            .FindAll<StyledBox>()
            .Find(box => box.IsShown && box.HasClass(HiddenClass))
            ?.SetClass(HiddenClass, false);
}
