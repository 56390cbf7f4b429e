namespace Kiv.ClientServer;

using Kiv.Halvex.Network;

/// <summary>Turns the centre's answer to the host token into the outcome of a join. Called on the receive thread.</summary>
public sealed class ClientServerAuthPlugin : ServiceAuthPlugin
{
    /// <summary>Called at most once; every join sets it again.</summary>
    public Action<bool>? OnAuthCompleted;

    public void OnAuthRefresh(string reason)
    {
        LogTools.Warn("[ClientServerAuthPlugin] OnAuthRefresh: {0}", [reason]);
        Complete(false);
    }

    public void OnAuthSuccess()
    {
        LogTools.Process("[ClientServerAuthPlugin] OnAuthSuccess");
        Complete(true);
    }

    public void OnAuthWait() => LogTools.Process("[ClientServerAuthPlugin] OnAuthWait");

    private void Complete(bool isAccepted) => Interlocked.Exchange(ref OnAuthCompleted, null)?.Invoke(isAccepted);
}
