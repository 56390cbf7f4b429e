namespace Hexmarch.Title;

using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Reveals the letters of the game's name, which are children of this object, one at a time.</summary>
public sealed class TitleView : Component
{
    private const string HiddenClass = "title-hidden";
    private const float SecondsALetter = 0.07f;

    protected override void WhenStarted() => CallLater("letter", ShowNextLetter, after: 0.2f, every: SecondsALetter);

    // The timer keeps running, because a change of language creates new letters.
    private void ShowNextLetter() =>
        SceneObject
            .FindAll<StyledBox>()
            .Find(box => box.IsShown && box.HasClass(HiddenClass))
            ?.SetClass(HiddenClass, false);
}
