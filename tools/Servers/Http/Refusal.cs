namespace Hexmarch.Servers;

/// <summary>Ends a request without effect. The client gets the message as its error text.</summary>
public sealed class Refusal(string message) : Exception(message)
{
    public static Refusal AuthError() => new("AUTH_ERROR");

    public static Refusal NotFound() => new("not_found");

    /// <summary>On the disk, for what comes from this address.</summary>
    public static Refusal NoRoomLeft() => new("no_room_left");

    public static Refusal Invalid(string field) => new($"invalid_{field}");

    /// <summary>What a player was told, for whoever runs the servers and is asked about it.</summary>
    public static void Log(Allowances spent, string address, string text)
    {
        if (spent.Take(Limits.LoggedRefusals, address))
            PlatformLog.Info($"[Servers] {text}");
    }
}
