namespace Kiv.Halvex.Network;

using System.Net.Sockets;
using System.Net.WebSockets;
using Hexmarch;

public static class NetworkLog
{
    /// <summary>
    /// Lines that are written for every message ask first, so that their values are not boxed for nothing.
    /// </summary>
    public static bool Traces => LogTools.debug && (LogTools.settings.process || LogTools.settings.info);

    /// <summary>
    /// Reports a caught exception. Bad input and a broken line are to be expected, and are a warning with their reason.
    /// Anything else is a fault of ours and goes to the error log with its stack.
    /// </summary>
    public static void Caught(string where, Exception error)
    {
        if (error is InvalidDataException or IOException or SocketException or WebSocketException or TimeoutException)
            PlatformLog.Warning($"{where}: {error.Message}");
        else
            PlatformLog.Error(error, where);
    }

    /// <summary>Runs work whose failure must not reach the caller.</summary>
    public static void Guard(string where, Action work)
    {
        try
        {
            work();
        }
        catch (Exception error)
        {
            Caught(where, error);
        }
    }
}
