namespace Kiv.Halvex.Network;

/// <summary>Answers the events of other devices, where one of them serves the namespace instead of a game server.</summary>
public interface MasterListener : ClientListener, ErrorListener
{
    /// <summary>Returns the reply, for a device that wants one.</summary>
    object?[]? OnMaster(byte eb, object?[] param);
}

public sealed partial class Namespace
{
    /// <summary>Set on the device that serves the namespace.</summary>
    public MasterListener? master;

    /// <summary>
    /// <see cref="DispatchAsync"/> on the device that serves the namespace: events go to <see cref="master"/>.
    /// </summary>
    public bool MasterAsync(NsData packet) => DispatchAsync(packet, master is null ? null : master.OnMaster);
}
