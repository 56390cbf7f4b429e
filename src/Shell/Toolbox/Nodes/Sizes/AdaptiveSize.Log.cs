namespace Kiv;

public partial class AdaptiveSize
{
    /// <summary>Writes its own size and that of its children into the log.</summary>
    public void ShowSize() => LogTools.Log("{0} {1}", [GetSize(), GetChildSize()]);
}
