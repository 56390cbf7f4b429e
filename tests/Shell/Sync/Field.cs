/*
 * Gives the tests a small game to synchronise: Field listens to an area, and Marker is the object
 * it makes. For a new object the service calls OnInstance, Field adds a Marker and passes it to
 * the callback, and InitSync then gives the marker its NetworkEsse, without which its health and
 * hits do not work. Field.Heard collects broadcasts, timed events and switches as text, and
 * Marker.Heard collects hits and changes of agent. Tests compare these texts and their counts
 * exactly, so a changed wording or an extra note breaks them.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Entities;
using Kiv.Halvex.Logic;
using Kiv.Halvex.Scripts;

/// <summary>A game's side of an area: it makes markers, and notes what it hears.</summary>
internal sealed class Field : GameAreaListener, InstanceListener, BroadcastListener, TimeListener
{
    /// <summary>
    /// A plain marker keeps its position in its scene object, a linked one in the Placement of an
    /// entity.
    /// </summary>
    public const int Plain = 1,
        Linked = 2;

    public List<Marker> Markers { get; } = [];
    public List<string> Heard { get; } = [];
    public GamePlayer? LastCaller { get; private set; }

    /// <summary>The way of a game: the game server sends the player to the centre's area.</summary>
    public static Field Enter()
    {
        var field = new Field();
        Assert.True(OnlineShellTest.Answer<bool>(done => AreaConnect.Connect("1", done)));
        AreaConnect.Join("field", field);
        // Taking the note out leaves Heard empty, so tests can count from zero.
        OnlineShellTest.Until(() => field.Heard.Remove("switched"));
        return field;
    }

    public void OnInstance(
        int templateIndex,
        byte relation,
        GamePlayer? player,
        Vector3 position,
        bool isLocal,
        NetworkEsse? master,
        Action<InitSyncListener> callback
    )
    {
        // The callback is not called for an unknown template, so no marker comes of it.
        if (templateIndex is not (Plain or Linked))
            return;
        Markers.Add(new(position, isLinked: templateIndex == Linked));
        callback(Markers[^1]);
    }

    /// <summary>
    /// Remove does nothing when a test has already cleared the list.
    /// </summary>
    public void OnDestroy(NetworkEsse instance, GamePlayer? player) => Markers.Remove((Marker)instance.syncObject!);

    /// <summary>
    /// The payload must hold one Vector2. Code 5 at (2, 0, 3) with zeros gives "call 5 at &lt;2, 0,
    /// 3&gt;: &lt;0, 0&gt;".
    /// </summary>
    public void OnBroadcast(GamePlayer? player, byte code, Vector3 position, StreamReader reader)
    {
        LastCaller = player;
        Heard.Add($"call {code} at {position}: {reader.ReceiveNext<Vector2>()}");
    }

    public void OnTimeMove(
        int startTime,
        int endTime,
        StreamReader reader,
        Vector3[] positions,
        int index,
        Vector3 middlePosition
    ) => Heard.Add($"{reader.ReceiveNext()} {startTime}-{endTime} along {Recorder.Show(positions)}");

    public void OnTimeProcess(int startTime, int endTime, StreamReader reader) =>
        Heard.Add($"{reader.ReceiveNext()} {startTime}-{endTime}");

    public void OnSwitchArea() => Heard.Add("switched");

    public void OnEnterArea(GameAreaType type, Vector3 position) { }

    public void OnProcessArea(object?[] data) { }
}

/// <summary>A networked object with a name, a health and a transform.</summary>
internal sealed class Marker : InitSyncListener
{
    /// <summary>
    /// InitData writes one value, for HealthIndex. HitsIndex lies far beyond it and counts up from
    /// 0, so one hit makes it 1.
    /// </summary>
    public const ushort HealthIndex = 0,
        HitsIndex = 300;

    private readonly Entity _entity;

    public Marker(Vector3 position, bool isLinked)
    {
        if (isLinked)
        {
            _entity = Stage.World!.Create();
            Stage.World.Set(_entity, new Placement(position, 1, Quaternion.Identity));
        }
        // The setter looks at _entity to choose where to write, so this comes after the entity is
        // made.
        Position = position;
    }

    public NetworkEsse Esse { get; private set; } = null!;
    public SceneObject Object { get; } = new("marker");
    public string Name { get; private set; } = "";
    public List<string> Heard { get; } = [];
    public int Health => Esse.GetDataInt(HealthIndex);

    public Vector3 Position
    {
        get => _entity == Entity.Null ? Object.Position : Stage.World!.Get<Placement>(_entity).Position;
        set
        {
            if (_entity == Entity.Null)
                Object.Position = value;
            else
                Stage.World!.RecordsOf<Placement>()[_entity].Position = value;
        }
    }

    /// <summary>One frame's step; true at the goal.</summary>
    public bool WalkTo(Vector3 goal)
    {
        // The last step lands exactly on the goal, which is why plain equality works. From the
        // origin to (10, 0, 4) is about 10.8, so it takes 108 calls.
        Position = Vectors.MoveTowards(Position, goal, 0.1f);
        return Position == goal;
    }

    public bool IsNear(Vector3 goal) => Vector3.Distance(Position, goal) < 0.5f;

    /// <summary>
    /// Runs twice for one hit. The caller's run queues the message and stops, as Esse.Message
    /// returns false; when the message is played, Hit is called again, Message returns true and the
    /// rest takes effect. Code after a call therefore still sees the old health.
    /// </summary>
    [Message(MessageExcuter.Agent)]
    public void Hit(int damage, Vector3 from)
    {
        if (!Esse.Message(nameof(Hit), damage, from))
            return;
        // ChangeData adds to the value, so the damage goes in as a negative number.
        Esse.ChangeData(HealthIndex, -damage);
        Esse.ChangeData(HitsIndex, 1);
        Heard.Add($"hit {damage} from {from}");
    }

    public void InitSync(NetworkEsse esse)
    {
        // Health and Hit go through Esse, so it is kept before the rest is set up.
        Esse = esse;
        esse.Sync(Synchronization.Precise, this, Object);
        esse.SyncEntity(_entity);
        esse.SetRealtimeData(HealthIndex);
        var options = new TransformOptions
        {
            TransformParam = TransformParam.PositionAndRotation,
            positionParam = PositionParam.FixedSpeed,
            positionSpeed = 6,
            TeleportEnabled = false,
        };
        TransformWrap.Attach(esse, options);
    }

    /// <summary>
    /// The maker writes the name and sets its own in one step, while other players get theirs from
    /// OnInitMeta.
    /// </summary>
    public void InitMeta(StreamWriter writer) => writer.SendNext(Name = "scout");

    public void OnInitMeta(StreamReader reader) => Name = reader.ReceiveNext<string>();

    public void InitData(StreamWriter writer) => writer.SendNext(10);

    /// <summary>
    /// Nothing is copied here, because Health reads the value from Esse each time.
    /// </summary>
    public void OnInitData(StreamReader reader) { }

    public void OnRegister(NetworkEsse esse) { }

    public void OnAgent() => Heard.Add("agent");

    public void OnRelieved() => Heard.Add("relieved");

    public void OnDestroyed() => Heard.Add("destroyed");
}
