namespace project.game.page;

using Game.Defines;
using Game.Managers;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.component;
using project.game.component;

/// <summary>
/// A part of the battle page. It is made anew for each match, declares the keys that its templates name, binds its own controls, and
/// keeps what only it has to remember.
/// </summary>
public abstract class BattlePart(SinglePage battle)
{
    /// <summary>The map's row or description.</summary>
    [StateKey]
    protected internal const string MAP_INFO = "mapInfo";

    /// <summary>The HUD is shown.</summary>
    [StateKey]
    protected const string MAIN = "main";

    /// <summary>This computer makes the frames.</summary>
    [StateKey]
    protected const string MASTER = "master";

    /// <summary>The ready sequence is over.</summary>
    [StateKey]
    protected const string START_GAME = "startGame";

    /// <summary>The player is beaten, and others still fight.</summary>
    [StateKey]
    protected const string DIE = "die";

    /// <summary>The lesson is finished. Its battle may go on.</summary>
    [StateKey]
    protected const string FINISH = "finish";

    /// <summary>The battle is over.</summary>
    [StateKey]
    protected const string END = "end";

    /// <summary>The result of all sides, which the host may send before the last frame.</summary>
    [StateKey]
    protected internal const string SETTLEMENT_INFO = "settlementInfo";

    protected BasePage Page => battle.Page;

    /// <summary>What the battle's templates show.</summary>
    protected Json State => Page.state;

    protected CommonComponent Common => battle.Common;
    protected NetworkComponent Network => battle.Network;
    protected PlayerRoomComponent PlayerRoom => battle.PlayerRoom;
    protected GuideComponent Guide => battle.Guide;
    protected HandleComponent Handle => battle.Handle;

    protected static GameSingleManager Profile => GameSingleManager.single;
    protected static GameCoreManager Tables => GameCoreManager.single;

    protected static bool IsLesson => Tables.MapType == MapType.Single;
    protected static bool IsMatch => Tables.MapType == MapType.Match;
    protected static bool IsOnline => PlayerService.single.IsOnline;

    protected Json MapInfo => State[MAP_INFO];

    /// <summary>Online the role can also be lost: a master whose line was cut comes back as a member.</summary>
    protected bool IsMaster => IsOnline ? Kiv.Halvex.Client.RoomRuntimeMaster : State[MASTER].Flag;

    /// <summary>The sides of a room fight each other, and not the map together.</summary>
    protected bool IsRoomBattle => Tables.MapType == MapType.Room && MapInfo["classes"].Text == "battle";

    /// <summary>Whoever has fought can meet again in the same room.</summary>
    protected bool IsInRoom => IsOnline && !IsMatch && PlayerRoom.InRoom();

    protected bool HasEnded => State[END].Flag;

    /// <summary>The battle has ended, or its result is known.</summary>
    protected bool IsSettled => HasEnded || State[SETTLEMENT_INFO].Exists;

    /// <summary>The player has left the battle. A server that hangs may answer after that.</summary>
    protected bool IsGone => Page.rootPage != battle;

    /// <summary>The match can be read and the map can be asked.</summary>
    protected internal virtual void OnMatchReady() { }

    /// <summary>The scene ends. What outlives it is put back.</summary>
    protected internal virtual void OnDestroy() { }

    protected T Get<T>()
        where T : BattlePart => battle.Get<T>();

    /// <summary>Changes one member of the state and shows it.</summary>
    protected void Set(string key, Json value) => Page.Set(key, value);

    protected void Defer(SystemValue message, Action handler) => Page.Receive(message, () => Page.Sync(handler));

    /// <summary>With the next update: messages may come from the middle of a step of the match.</summary>
    protected Action<T> Later<T>(Action<T> handler) => value => Page.Sync(() => handler(value));

    /// <summary>In scaled time, and not at all once the scene has ended.</summary>
    protected void After(float seconds, Action action) =>
        GameCenter.single.WaitSeconds(
            seconds,
            () =>
            {
                if (!IsGone)
                    action();
            }
        );

    protected static void EachSecond(ref int shown, Action show)
    {
        var now = (int)Stage.Clock.RealTime;
        if (now == shown)
            return;
        shown = now;
        show();
    }

    protected static string Waited(string textKey, double since, string name) =>
        Texts.Translate(textKey, name, (int)(Stage.Clock.RealTime - since));

    protected static void Play(SoundType sound) => GameCenter.single.PlayEFF(sound);

    /// <summary>For reports to the backend whose failure changes nothing.</summary>
    protected static void Ignore(bool worked) { }
}
