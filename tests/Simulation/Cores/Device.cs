/*
 * Runs a whole match for one player without a window, and can build a replay of it. The
 * constructor connects the callbacks, starts the core, wraps its frame handler in a Witness, lays
 * the roads and buildings and reports ready; after that, time passes only through Step or Run.
 * Commands go in through Do, and what the core reports comes back in Heard, Record, Settlement and
 * Error. The Witness stores a state hash every ten frames, so tests can compare two matches frame
 * by frame.
 */
namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using global::Core;
using global::Game;
using global::Game.AiScript;
using global::Game.Basics;
using global::Game.Defines;

/// <summary>
/// One player's client without a window: a match core driven in engine frames, with a log of its callbacks. The map has
/// four bases in the corners, houses between them, a target in the centre and a ring of roads.
/// </summary>
internal sealed class Device : PlayGameCoreCallback
{
    private const int House = 106;
    private const int Base = 102;
    private const int Tower = 111;
    private const int Outpost = 119;
    /// <summary>
    /// Lazy runs this once even if several matches are created in parallel; the others wait for it.
    /// Map asks for it first, as a map needs the module of definitions.
    /// </summary>
    private static readonly Lazy<GameCoreManager> Content = new(() =>
    {
        ContentFiles.Use();
        GameCoreManager.single.OnInit();
        return GameCoreManager.single;
    });

    public readonly PlayGameCore Core = new();
    public readonly List<string> Heard = [];
    /// <summary>
    /// Concurrent, because frames may run on their own thread while a test reads the hashes.
    /// </summary>
    public readonly ConcurrentDictionary<int, int> Hashes = [];
    public object?[]? Record;
    public Json? Settlement;

    /// <summary>Why the match was broken off.</summary>
    public string? Error;
    /// <summary>
    /// True from the order to catch up until the last slice of that replay is done; PlayCard does
    /// nothing meanwhile.
    /// </summary>
    private bool _catchesUp;

    /// <param name="hasOutpost">The target in the centre belongs to nobody. Without it the last side has won.</param>
    public Device(
        string user,
        BaseMap map,
        Action<PlayGameCore>? mode = null,
        bool thread = false,
        object?[]? events = null,
        bool isRunning = false,
        bool hasOutpost = true
    )
    {
        Core.SetCallback(this);
        Core.Init();
        Core.SetUserId(user);
        mode?.Invoke(Core);
        Core.StartRender(thread, null, null);
        // The core is both the game whose state is hashed and the handler to which the calls are
        // passed on.
        Frames.Set(new Witness(Core, Core, Hashes));
        Pave(Core.GameModule.RoadModule);
        Build(Core, map, events, hasOutpost);
        Core.Ready(isRunning);
    }

    /// <summary>A replay of the same island, ready to start.</summary>
    public static PlayRecordCore Replay(
        string user,
        BaseMap map,
        object?[] record,
        IDictionary<int, int> hashes,
        PlayRecordCoreCallback? callback = null,
        object?[]? events = null,
        Dictionary<string, byte[]>? tables = null,
        bool thread = false
    )
    {
        // Follows the steps of the constructor, with the record loaded before rendering starts.
        // Pass the same map and events as in the match, or the hashes will differ. The outpost is
        // always built here, so a match without it cannot be repeated this way.
        var core = new PlayRecordCore();
        core.SetCallback(callback);
        core.SetVersionData(tables);
        core.Init();
        core.SetUserId(user);
        core.LoadRecord(record);
        core.StartRender(thread, null);
        core.GameModule.FrameModule.Set(new Witness(core, core, hashes));
        Pave(core.GameModule.RoadModule);
        Build(core, map, events);
        core.Ready();
        core.MapStart();
        return core;
    }

    public static void Build(GameCore core, BaseMap map, object?[]? events = null, bool hasOutpost = true)
    {
        core.SetMap(map);
        // Leaves out the last element if there is to be no outpost.
        core.RenderLocal(Elements(map.PlayerList.Count)[..(hasOutpost ? ^0 : ^1)]);
        core.RegisterEvents(events);
    }

    /// <summary>Records the state after every tenth frame, before the core's end check.</summary>
    private sealed class Witness(GameCore core, FrameHandle inner, IDictionary<int, int> hashes) : FrameHandle
    {
        public void FrameFinish(int frame)
        {
            // Hashes are stored under frame numbers 10, 20, 30 and so on, which lets the entries
            // of a match and its replay be matched by key.
            if (frame % 10 == 0)
                hashes[frame] = core.GameModule.GameLogicModule.ComputeStateHash();
            inner.FrameFinish(frame);
        }

        public void Frame(int frame, object?[] data) => inner.Frame(frame, data);

        public void HandleAction(object?[] data, Action<string>? result) => inner.HandleAction(data, result);

        public void HandleResult(object?[] data, string result) => inner.HandleResult(data, result);
    }

    /// <summary>
    /// Both are looked up through the core on each use, not stored.
    /// </summary>
    public GameLogicModule Logic => Core.GameModule.GameLogicModule;
    public FrameModule Frames => Core.GameModule.FrameModule;

    /// <summary>A map with as many seats as there are names; an empty name is a computer player.</summary>
    public static T Map<T>(string[] people, string category = "stage", string type = "fight", string more = "")
        where T : BaseMap, new()
    {
        // Seats are numbered from 1 in the order of the names, and Elements gives the base in the
        // same corner the same identity.
        var seats = people.Select(
            (name, i) =>
                $$"""
                    {"identity":{{i + 1}},"isUser":{{(
                        name.Length > 0 ? "true" : "false"
                    )}},"user":{"id":"{{name}}","name":"{{name}}","characterId":1},"data":{"group":0} }
                    """
        );
        // The seed is fixed, so equal arguments give equal maps. The text in more follows the
        // player list directly and must therefore begin with a comma, as in ,"openItem":true.
        var data = $$"""{"seed":77,"playerList":[{{string.Join(',', seats)}}]{{more}} }""";
        var info = $$"""{"id":5,"name":"island","classes":"{{category}}","type":"{{type}}","data":{{data}} }""";
        var map = new T
        {
            x = 48,
            y = 48,
            Module = Content.Value.DefineModule,
        };
        var record = Json.Parse(info);
        // A local map takes the record as it is. Other kinds expect it wrapped as a room, with its
        // data given a second time as roomData.
        map.SetData(
            typeof(T) == typeof(LocalMap)
                ? record
                : Json.Object().With("id", "room").With("mapInfo", record).With("roomData", record["data"])
        );
        return map;
    }

    /// <summary>
    /// In the order of the seats: the first two players sit in opposite corners.
    /// </summary>
    private static readonly (int X, int Y)[] Corners = [(2, 2), (20, 20), (20, 2), (2, 20)];
    private static readonly (int X, int Y) Middle = (11, 11);

    /// <summary>
    /// The outpost must stay last, because Build cuts off the last element to leave it out. More
    /// than four seats would still get four bases.
    /// </summary>
    private static object?[] Elements(int seats) =>
        [
            .. Corners.Take(seats).Select((cell, i) => Element(Base, cell, $$"""{"identity":{{i + 1}},"health":40}""")),
            Element(House, (11, 2), """{"health":10}"""),
            Element(House, (11, 20), """{"health":10}"""),
            Element(Tower, (2, 11), """{"health":10}"""),
            Element(Tower, (20, 11), """{"health":10}"""),
            Element(Outpost, Middle, """{"defaultIdentity":99,"health":25}"""),
        ];

    /// <summary>
    /// The offset "2,11" has the same form as the keys by which tests look up a building.
    /// </summary>
    private static string Element(int id, (int X, int Y) cell, string detail) =>
        $$"""{"id":{{id}},"offset":"{{cell.X}},{{cell.Y}}","detail":{{detail}}}""";

    /// <summary>Round the island, and from the middle of each side to the centre.</summary>
    private static void Pave(RoadModule roads)
    {
        foreach (
            var (from, to) in new[]
            {
                ((2, 2), (11, 2)),
                ((11, 2), (20, 2)),
                ((20, 2), (20, 11)),
                ((20, 11), (20, 20)),
                ((20, 20), (11, 20)),
                ((11, 20), (2, 20)),
                ((2, 20), (2, 11)),
                ((2, 11), (2, 2)),
                ((11, 2), Middle),
                ((20, 11), Middle),
                ((11, 20), Middle),
                ((2, 11), Middle),
            }
        )
        {
            List<Vector2Int> cells = [new(from.Item1, from.Item2)];
            // Moves one cell at a time towards the goal, by -1, 0 or 1 on each axis: from (2, 2)
            // to (11, 2) that makes ten cells, both ends included.
            while (cells[^1] is var at && at != new Vector2Int(to.Item1, to.Item2))
                cells.Add(new(at.X + Math.Sign(to.Item1 - at.X), at.Y + Math.Sign(to.Item2 - at.Y)));
            roads.AddRoad([.. cells], 0);
            // Each stretch is also added backwards. Enumerable.Reverse is named in full because
            // the list's own Reverse turns it round in place and returns nothing.
            roads.AddRoad([.. Enumerable.Reverse(cells)], 0);
        }
    }

    /// <summary>Engine frames of 50 ms.</summary>
    public Device Run(float seconds, Func<bool>? until = null)
    {
        // The condition is checked before each step, so no time passes if it already holds. If it
        // never does, the loop ends after the given seconds without an error, and the caller has
        // to check the outcome.
        for (var time = 0f; time < seconds && until?.Invoke() != true; time += 0.05f)
            Step(0.05f);
        return this;
    }

    public void Step(float seconds)
    {
        Core.OnUpdate(seconds);
        Core.Update(seconds);
        // While catching up, each step plays one slice of the replay. Only the slice that
        // completes it gets past this line and returns the match to normal play.
        if (!_catchesUp || !Core.TickReplay(50, out _))
            return;
        _catchesUp = false;
        Core.FinishReplay();
    }

    /// <summary>
    /// Sends in the name of this device's own player, who must exist by now. The answer is added to
    /// Heard whenever the core calls back.
    /// </summary>
    public void Do(GameAction code, params object?[] data) =>
        Core.HandleAction(
            [Core.GamePlayerModule.gamePlayer!.id, (byte)code, data],
            result => Heard.Add($"{code}: {result}")
        );

    /// <summary>Sends all troops against the weakest foreign building, once there are enough.</summary>
    public void March()
    {
        // The target is the foreign building with the shortest hex distance to any own building;
        // its strength does not affect the choice.
        var own = Core.GamePlayerModule.gamePlayer!;
        // Copies: a frame may be under way on another thread.
        var builds = own.buildList.ToArray();
        // Without own buildings the distances are empty, and DefaultIfEmpty makes the minimum 0
        // instead of an exception.
        var target = Logic
            .BuildList.ToArray()
            .Where(build => !build.IsPartner(own.account))
            .OrderBy(build =>
                builds
                    .Select(own => Kiv.HexCube.Distance(own.GetPosition(), build.GetPosition()))
                    .DefaultIfEmpty()
                    .Min()
            )
            .FirstOrDefault();
        // Waits until the own buildings together have twice the health of the target: against 10
        // they need 20.
        if (target is null || builds.Sum(build => build.BattleProp.Health) < 2 * target.BattleProp.Health)
            return;
        Do(GameAction.MoreMove, Array.ConvertAll(builds, build => (object?)build.IdProp.Id), target.IdProp.Id, 0.9f);
    }

    /// <summary>Plays a card of the hand where it does something; nothing if there is no such place.</summary>
    public void PlayCard(int slot)
    {
        // The slot is an index into the hand and is not checked, so it must exist.
        var own = Core.GamePlayerModule.gamePlayer!;
        if (_catchesUp || !own.live)
            return;
        var card = Content.Value.GetTool(own.account.itemList[slot])!;
        var direct = Content.Value.GetDirect(card.DirectId)!;
        foreach (var build in Logic.BuildList.ToArray())
        {
            // At returns null where the card has no use. The pattern does not match null, so type
            // and place are set once this line is passed.
            if (own.gold < card.Buy || DirectAim.At(Core, own, direct, build) is not var (type, place))
                continue;
            Do(GameAction.UseCard, card.Id, type, place);
            // One card per call, at the first building that suits.
            return;
        }
    }

    public void OnMapInit(Json mapInfo) => Heard.Add($"init {mapInfo}");

    public void OnMapStart() => Heard.Add("start");

    public void OnMapEnd(object result) => Heard.Add($"end {result}");

    public void OnDie() => Heard.Add("die");

    public void OnAllDie() => Heard.Add("all die");

    public void OnSettlement(Json data)
    {
        Settlement = data;
        Heard.Add("settlement");
    }

    public void OnInitRoom() => Heard.Add("room");

    /// <summary>
    /// Not added to Heard; the text is returned to the core.
    /// </summary>
    public object? OnHandleEnd(GamePlayer.Status status, GamePlayer? player, float gameTimeMill) =>
        $"{status} at {gameTimeMill}";

    public void OnSaveRecord(object?[] recordData) => Record = recordData;

    /// <summary>
    /// Clears the match and prepares the replay at once, but the frames themselves are played by
    /// the following calls of Step.
    /// </summary>
    public void OnHandleAllFrame(int frameCount)
    {
        Heard.Add("catches up");
        Core.DestroyForReplay();
        Core.PrepareReplay(frameCount);
        _catchesUp = true;
    }

    public void OnBacklog(int frameCount) => Heard.Add($"backlog {frameCount}");

    public void OnSyncError(string message)
    {
        Error = message;
        Heard.Add(message);
    }

    public void OnEventNotify(string text) => Heard.Add(text);

    public void OnProductionStage(int stage) => Heard.Add($"production {stage}");

    public void OnDoubleGold() => Heard.Add("double gold");

    public void OnTagAchievement(string tagName, string playerName, int playerId) =>
        Heard.Add($"{tagName} {playerName}");

    public void OnMasterSwitch() => Heard.Add("master");

    public void OnReconnect() => Heard.Add("reconnect");
}
