/*
 * Talks to the centre without SyncService, so that a test can send bodies of its own making and
 * read the answers as they came. The constructor signs in a guest, joins the object service with a
 * centre token and enters the area. Messages move only while frames run: Pump reads and writes the
 * queues, OnAcceptSync puts what arrives into Received, and All picks events out of it by kind.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Servers;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Network;
using SyncEvent = Kiv.Halvex.Logic.SyncEvent;

/// <summary>A player in the test's area who sends whatever the test says, and keeps what the centre answers.</summary>
internal sealed class RawPlayer : NetworkListener, ServiceListener, IDisposable
{
    private readonly Vorlan _centre = new();
    private readonly VorlanProxy _proxy;

    public RawPlayer(DevelopmentServer server)
    {
        Id = server.Accounts.SignInGuest(Guid.NewGuid().ToString()).Id;
        _centre.SetApp("hexmarch", "1", "");
        _centre.SwitchConnect($"ws://{server.Address}");
        _centre.listener = _centre;
        _proxy = _centre.Register(ServiceNumber.ObjectSync, this);
        _proxy.Auth(server.Tokens.Issue(TokenKind.Centre, Id));
        _proxy.Join();
        // Pump must be in place before the first Settle, or nothing would be sent and the wait
        // could not end.
        Stage.At(FrameStep.Input, Pump);
        Send(SyncEvent.Switch, "area/field", 1);
        Settle();
    }

    public string Id { get; }
    public List<(SyncEvent What, Items Body)> Received { get; } = [];

    public static byte[] At(float x, float z) => PositionSerializeFormatter.instance.Serialize(new Vector3(x, 0, z));

    public void Send(SyncEvent what, params object?[] values) => _proxy.Send((byte)what, Wire.Encode(values));

    /// <summary>Asks for a marker, and returns its id; 0 when the centre refuses.</summary>
    public uint Make(string owner, int template = Field.Plain)
    {
        // Settling first lets earlier events arrive before the list is cleared, so an Instance
        // event found afterwards belongs to this request. With none, LastOrDefault gives 0.
        Settle();
        Received.Clear();
        object[] meta = [template, 0, "raider"];
        object[] info = [QuaternionSerializeFormatter.instance.Serialize(Quaternion.Identity)];
        Send(SyncEvent.Instance, [new object[] { 1, At(1, 1), 0, meta, info, new[] { 7 }, owner, 0 }]);
        Settle();
        return (uint)All(SyncEvent.Instance).Select(batch => batch.Nested(0).Long(0)).LastOrDefault();
    }

    /// <summary>
    /// Gives one body per event received, which may cover several objects.
    /// </summary>
    public List<Items> All(SyncEvent what) => [.. Received.Where(one => one.What == what).Select(one => one.Body)];

    /// <summary>Returns when the centre has served all that this player has sent.</summary>
    public void Settle()
    {
        // The centre serves requests in order, so the answer to this one comes after the effects
        // of those before it. The answer is removed, or the next call would end on it at once.
        Send(SyncEvent.Setting, (byte)SettingType.Gap);
        OnlineShellTest.Until(() => Received.RemoveAll(one => one.What == SyncEvent.Setting) > 0);
    }

    /// <summary>
    /// False leaves the message to be decoded and passed to OnAcceptSync.
    /// </summary>
    public bool OnAcceptAsync(byte code, MessageReader message) => false;

    public void OnAcceptSync(byte code, object?[]? objects) => Received.Add(((SyncEvent)code, new(objects)));

    public void Dispose() => _centre.Close();

    private void Pump()
    {
        _centre.Refresh();
        _centre.ReadQueue();
        _centre.WriteQueue();
    }
}
