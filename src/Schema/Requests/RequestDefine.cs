namespace Kiv;

using Kiv.Halvex;

/// <summary>The base of the request facades: one way to report that a request failed.</summary>
public class RequestDefine
{
    /// <summary>The page whose log also gets the failures, if any.</summary>
    public IPageLog? Page { get; set; }

    /// <summary>Logs the failure of the request with that event byte and shows it to the player.</summary>
    public void Error(byte key, string? value)
    {
        Page?.Log(IPageLog.DataType, $"Error<-{key}", value ?? "Empty");
        LogTools.Error("Receive: {0} {1}", [key, value]);
        OnError(value);
    }

    public void OnError(string? message) => ConnectManager.OnError?.Invoke(message ?? "");
}
