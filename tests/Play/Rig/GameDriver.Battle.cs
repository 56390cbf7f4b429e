namespace Hexmarch.Tests;

using System.Numerics;
using global::Game;
using global::Core.Defines;
using global::Game.Basics;
using global::Game.Elements;
using global::Game.Managers;
using global::Game.Spaces;
using Hexmarch.Engine;
using Kiv;
using project.core.view;

// Playing a battle: the buildings on the map, and the gestures that command them.
public sealed partial class GameDriver
{
    /// <summary>Seconds of one step while the match just runs: half a frame of the match.</summary>
    private const float LongFrameTime = 0.1f;

    /// <summary>
    /// The match's frames are played between the screen's and never beside them, so the same gestures always make the
    /// same match.
    /// </summary>
    public bool IsInLockStep { get; set; }

    public BattleView View => Scenes.Find<BattleView>()!;
    public GameCore Match => Scenes.Find<CoreGameSpace>()!.GameCore;

    /// <summary>Ordered by cell, so that a test finds the same one every time.</summary>
    public List<BuildElement> Buildings =>
        [.. BigGameService.single.Builds.OrderBy(build => build.Offset.X).ThenBy(build => build.Offset.Y)];
    public List<BuildElement> OwnBuildings => Buildings.FindAll(IsOwn);
    public BuildElement OwnCapital =>
        OwnBuildings.Find(build => build.State.Family == BuildFamily.Base) ?? OwnBuildings[0];
    public BuildElement EnemyCapital =>
        Buildings.Find(build => build.State is { Relation: Relation.Enemy, Family: BuildFamily.Base })!;

    /// <summary>The local player's match has a result, or has been stopped.</summary>
    public bool IsOver => Page.state["end"].Flag;

    /// <summary>Its result lies over the HUD, also that of a lesson.</summary>
    internal bool HasResult => IsOver || Page.state["finish"].Flag;

    /// <summary>The commands that the local player has given and the match has played, in order.</summary>
    public List<PlayerAction> Commands => CommandsOf(Global.playerId);

    /// <summary>A new local player in a battle whose first frames have been played.</summary>
    /// <param name="map">See <see cref="SelectMap"/>.</param>
    /// <param name="language">The system's language.</param>
    /// <param name="prepare">Runs after the map is selected: choose a commander, a difficulty.</param>
    /// <param name="waitForStart">False stops at the beginning of the ready sequence.</param>
    public static GameDriver InBattle(
        string map,
        string language = English,
        Action? prepare = null,
        bool waitForStart = true
    ) =>
        Begin(
            new(language),
            game =>
            {
                game.LogInLocally();
                SelectMap(map);
                prepare?.Invoke();
                game.JumpTo("Single");
                if (waitForStart)
                    game.WaitForStart();
            }
        );

    /// <summary>Selects the next battle as a menu does.</summary>
    /// <param name="map">
    /// "single/1" (a lesson), "challenge/1" (the campaign), "challenge/1/hell", "endless/1", "match/1" (a mode, against
    /// the computer), "match/1/101" (with its file), or a copy of a file as a map of another kind:
    /// "local/official/$1" (an own map), "custom/official/$1" (of the workshop), "room/match/301" (a room of one).
    /// </param>
    public static void SelectMap(string map)
    {
        var profile = GameSingleManager.single;
        var parts = map.Split('/', 3);
        var detail = parts.ElementAtOrDefault(2);
        if (parts[0] == "local")
            profile.SelectLocalMap(CopyAsOwnMap($"{parts[1]}/{detail}"));
        else if (parts[0] == "custom")
            profile.SelectCustomMap(CopyAsWorkshopMap($"{parts[1]}/{detail}", "stage"));
        else if (parts[0] == "room")
            profile.SelectRoomInfo(RoomOfOne(CopyAsWorkshopMap($"{parts[1]}/{detail}", "battle")));
        else if (parts[0] == "single")
            profile.SelectSingleMap(int.Parse(parts[1]));
        else if (parts[0] == "challenge")
            profile.SelectChallengeMap(int.Parse(parts[1]), detail ?? "easy");
        else if (parts[0] == "endless")
            profile.SelectEndlessMap(int.Parse(parts[1]));
        else
            profile.SelectMatchMap(int.Parse(parts[1]), detail);
    }

    public List<PlayerAction> CommandsOf(int playerId) =>
        [
            .. PlayerService
                .single.BetweenFrames(Match.GameModule.RecordModule.GetData)!
                .OfType<object?[]>()
                .SelectMany(frame => frame.Select(command => PlayerAction.FromFrame(command as object?[])))
                .OfType<PlayerAction>()
                .Where(command => command.id == playerId),
        ];

    public static bool IsOwn(BuildElement build) => build.State.Relation == Relation.Self;

    /// <summary>Until the ready sequence is over and the match's clock runs.</summary>
    public void WaitForStart() =>
        PlayUntil(() => Page.state["startGame"].Flag && Global.gameTime > 0, "the start of the match");

    /// <summary>Lets the match run for so many seconds of the screen's time, in long steps.</summary>
    public void Play(float seconds)
    {
        Stage.IsSeen = false;
        for (var passed = 0f; passed < seconds; passed += LongFrameTime)
            Step(LongFrameTime);
    }

    public void PlayUntil(Func<bool> holds, string what, float seconds = 30)
    {
        for (var passed = 0f; !holds(); passed += LongFrameTime)
        {
            if (passed > seconds)
                Fail($"waited {seconds} s in vain for {what}");
            Play(LongFrameTime);
        }
    }

    /// <summary>The buildings that one road leads to from this one.</summary>
    public List<BuildElement> Neighbours(BuildElement build) =>
        Buildings.FindAll(other => other != build && RoadService.single.HasRoad(build.Offset, other.Offset));

    /// <summary>The pixel at the building's foot, where the camera stands now.</summary>
    public Vector2 PlaceOf(BuildElement build) => MathTools.ToUIVector2(View.Camera.ToScreen(build.GetPosition()));

    /// <summary>Puts the camera as near as it can be with all of these in the middle of the window, clear of the HUD.</summary>
    public void LookAt(params IReadOnlyList<BuildElement> buildings)
    {
        var camera = View.FreeCamera;
        var places = buildings.Select(build => build.GetPosition()).ToList();
        camera.SetPosition(((places.Aggregate(Vector3.Min) + places.Aggregate(Vector3.Max)) / 2) with { Y = 0 });
        camera.SetProcess(camera.normal);
        Frames(2);
        while (!buildings.All(IsInTheMiddle) && camera.process < camera.max)
        {
            camera.SetProcess(camera.process + 0.5f);
            Frames(2);
        }

        bool IsInTheMiddle(BuildElement build) =>
            Vector2.Abs(PlaceOf(build) / SystemInput.screenCenter - Vector2.One) is { X: < 0.55f, Y: < 0.5f };
    }

    public void Click(BuildElement build)
    {
        LookAt(build);
        Click(PlaceOf(build));
        Settle();
    }

    /// <summary>Presses the first building, moves over the others, and lets go on the last.</summary>
    public void Drag(IReadOnlyList<BuildElement> buildings, Action? beforeRelease = null)
    {
        LookAt(buildings);
        Press(PlaceOf(buildings[0]));
        foreach (var build in buildings.Skip(1))
            MoveTo(PlaceOf(build));
        beforeRelease?.Invoke();
        Release();
    }

    /// <summary>Drags a control of the HUD, a skill for example, onto a building.</summary>
    public void Drag(string control, BuildElement target, Action? beforeRelease = null)
    {
        LookAt(target);
        Drag(PlaceOf(control), PlaceOf(target), beforeRelease: beforeRelease);
    }

    /// <summary>Plays with the pointer until the match is over or the lesson is done.</summary>
    public void Conquer(float seconds = 900)
    {
        var player = new ScriptedPlayer(this);
        while (!HasResult)
        {
            if (Global.gameTime > seconds * 1000)
                Fail($"the match is still open after {seconds} s");
            player.TakeTurn();
            Play(2);
        }
        Settle();
    }

    /// <summary>Through the pause panel, and until the defeat is shown.</summary>
    public void GiveUp()
    {
        Click("BATTLE_PAUSE");
        Click(Shows("BATTLE_KEEP_SCORE") ? "BATTLE_KEEP_SCORE" : "放弃确认标题");
        Click("BTN_CONFIRM");
        PlayUntil(() => IsOver || Shows("BATTLE_WATCH"), "the end");
        // Computer players would fight on.
        if (!IsOver)
            Click("BATTLE_LEAVE");
        PlayUntil(() => IsOver, "the end");
        Settle();
    }

    /// <summary>Plays the match again from its start, as a peer does whose line was cut.</summary>
    public void CatchUp()
    {
        var core = (PlayGameCore)Match;
        core.HandleAllFrame(PlayerService.single.BetweenFrames(core.GameModule.RecordModule.GetData)!);
        RunUntil(() => ReplayLoadingOverlay.IsShowing, "the veil of the catch-up");
        RunUntil(() => !ReplayLoadingOverlay.IsShowing, "the end of the catch-up");
    }

    /// <summary>Changes the world behind the rules' back, to make a long story short. The record of such a match is wrong.</summary>
    public void SetTroops(BuildElement build, int troops) =>
        Match.GameModule.FrameModule.WithoutFrames(() => build.Data.BattleProp.Health = troops);

    /// <summary>Gives a building to a side as if its troops had taken it. The record of such a match is wrong too.</summary>
    public void HandOver(BuildElement build, GamePlayer side) =>
        Match.GameModule.FrameModule.WithoutFrames(() =>
        {
            var rules = Match.GameModule.GameLogicModule;
            var troops = rules.MakeUnit(side.account, build.Offset, characterId: 1, level: 1, score: 1, num: 1)!;
            rules.ChangeBuild(troops, rules.FindBuild(build.Offset)!);
        });

    private static Json CopyMapFile(string file, string to)
    {
        Manager.Copy(Path.Combine(Machine.ContentFolder, file), to);
        return Json.Parse(PackedBytes.Read<string>(SavedMap.Read(File.ReadAllBytes(to))["data"]));
    }

    private static int CopyAsOwnMap(string file)
    {
        var entry = GameSingleManager.single.CreateLocalMap();
        entry["data"] = CopyMapFile(file, Global.LocalMapWithId(entry["id"].Text));
        GameSingleManager.single.SaveLocalMap(entry);
        return entry["id"].Int;
    }

    /// <summary>As if it had been downloaded before.</summary>
    private static Json CopyAsWorkshopMap(string file, string classes) =>
        Json.Object()
            .With("id", 7)
            .With("map_no", "7001")
            .With("name", "Copy")
            .With("type", "battle")
            .With("classes", classes)
            .With("version_time", 1)
            .With("data", CopyMapFile(file, Global.CustomMapWithId("7001", "1")));

    private static Json RoomOfOne(Json map)
    {
        var rules = map["data"].Copy();
        Global.FillPlayerSlot(rules["playerList"], 0, GameSingleManager.single.BuildPlayerData());
        var players = Json.List([rules["playerList"][0]]);
        return Json.Object().With("id", "1").With("mapInfo", map).With("roomData", rules).With("playerData", players);
    }

    private static void StepBetweenMatchFrames(float seconds)
    {
        if (PlayerService.single.GameModule?.FrameModule is { } frames)
            frames.WithoutFrames(() => Stage.Step(seconds));
        else
            Stage.Step(seconds);
    }

    /// <summary>Steps here take no time, so the frame thread would fall behind by however slow the machine is.</summary>
    public static void WaitForFrameThread()
    {
        if (PlayerService.single.GameModule?.FrameModule is not { } frames)
            return;
        // Work goes before waiting frames, so it may have to queue once more.
        for (var isLast = false; !isLast; )
        {
            isLast = frames.WaitingFrames == 0;
            var reached = new TaskCompletionSource();
            frames.BetweenFrames(reached.SetResult);
            isLast |= !reached.Task.Wait(Patience);
        }
    }
}
