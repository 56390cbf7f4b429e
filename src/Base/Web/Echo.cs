namespace Hexmarch;

using System.Net.NetworkInformation;

/// <summary>The outcome of one ICMP echo. <paramref name="Error"/> is set when it could not be sent at all.</summary>
public readonly record struct Echo(IPStatus Status, float Milliseconds = 0, Exception? Error = null)
{
    /// <summary>Sends one echo and never throws. Tests supply their own.</summary>
    public delegate Task<Echo> Sender(string host, int timeoutMs);

    public bool Succeeded => Status == IPStatus.Success;

    public static Task<Echo> Send(string host, int timeoutMs) =>
        Task.Run(async () =>
        {
            try
            {
                using var ping = new Ping();
                var reply = await ping.SendPingAsync(host, timeoutMs);
                return new Echo(reply.Status, reply.RoundtripTime);
            }
            catch (Exception error)
            {
                // Many systems do not let ordinary programs ping.
                return new Echo(IPStatus.Unknown, Error: error);
            }
        });
}
