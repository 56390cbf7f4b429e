/*
 * Writes download progress into the node's text: binding stores the byte total and shows zero
 * progress, then SetProgress redraws from a fraction of it.
 */
namespace Kiv;

using Hexmarch.Engine.Canvases;

/// <summary>The read-out of a download. Its value is the total in bytes.</summary>
public class ProgressTextHelper : NodeHelper
{
    private int _totalSize;

    /// <summary>Shows megabytes instead of a percentage.</summary>
    public bool size;

    public override BindDataType bindDataType => BindDataType.Int;

    /// <summary>
    /// Cuts to two decimals instead of rounding: 2,000,000 bytes are about 1.907 and give 1.9.
    /// </summary>
    public static string GetSizeString(float bytes) =>
        NodeTexts.Format("{0}MB", MathF.Truncate(bytes / 1024 / 1024 * 100) / 100);

    public override void BindData(int value)
    {
        // Zero passes even when unchanged, since the field starts at 0 and a first zero must still
        // write the text.
        if (_totalSize == value && value != 0)
            return;
        _totalSize = value;
        SceneObject.Get<Text>()?.Content = Sizes(0);
    }

    public void SetProgress(float fraction)
    {
        var shown = size ? $"{Sizes(fraction)} {_totalSize}" : NodeTexts.Format("{0:0.##}%", fraction * 100);
        SceneObject.Get<Text>()?.Content = shown;
    }

    private string Sizes(float fraction) => $"{GetSizeString(_totalSize * fraction)} / {GetSizeString(_totalSize)}";
}
