namespace project.game.request;

using Kiv;

internal static class RequestErrors
{
    /// <summary>True for the empty text. Any other text is reported to the player.</summary>
    public static bool Succeeded(this RequestDefine facade, string error)
    {
        if (error.Length > 0)
            facade.Error(0, error);
        return error.Length == 0;
    }
}
