namespace Hexmarch.Tests;

using global::Game;
using global::Game.Defines;
using global::Game.Managers;
using global::Game.Spaces;
using Kiv;
using project.game.define;

/// <summary>One battle, begun as the menus begin it: with a match core for each person, and the replay of what was recorded.</summary>
internal sealed class Battle
{
    private const int LongestSeconds = 300;
    private const int LastSecond = LongestSeconds - 10;
    private const string RoomId = "the room";

    private readonly Settings _settings;
    private readonly Door _door;
    private readonly BadRoom _room = new() { IsGood = true };
    private readonly List<Player> _players = [];
    private readonly Json _record;
    private SavedMap _file = [];
    private Permissions? _allowed;

    /// <summary>A person of a room, and when they leave it.</summary>
    private (int Person, int Second)? _leaver;

    private Battle(Settings settings)
    {
        _settings = settings;
        _door = Enum.Parse<Door>(settings["door"]!);
        lock (WindowlessScene.Menus)
        {
            ChooseLoadout(person: 0);
            Profile.SetDifficulty(_door is Door.Campaign or Door.Endless ? settings.Number("bonus") : 0);
            Begin(settings["map"]!);
            _record = MatchRecord.Describe(_players[0].Core.BaseMap);
        }
    }

    private static GameSingleManager Profile => GameSingleManager.single;

    /// <summary>Returns what no player would understand.</summary>
    public static List<Problem> Play(Settings settings)
    {
        using var errors = new ThreadErrors();
        var battle = new Battle(settings);
        battle.PlayToTheEnd();
        Problem?[] atTheEnd = [Results.Check(battle._players[0]), battle.FindDifference(), errors.First];
        battle._players.ForEach(player => player.Core.Destroy());
        return [.. battle._players.SelectMany(player => player.Problems), .. atTheEnd.OfType<Problem>()];
    }

    private void Begin(string map)
    {
        switch (_door)
        {
            case Door.Campaign:
                Profile.SelectChallengeMap(int.Parse(map), _settings["level"] ?? AiModes.Easy);
                break;
            case Door.Endless:
                Profile.SelectEndlessMap(int.Parse(map));
                break;
            case Door.Lesson:
                Profile.SelectSingleMap(int.Parse(map));
                break;
            case Door.Match:
                var parts = map.Split('/');
                Profile.SelectMatchMap(int.Parse(parts[0]), parts[1]);
                // Draws the description of the match.
                SelectedMap.Resolve(difficulty: 0);
                var match = Profile.GetMatchInfo();
                match["roomData"]["seed"] = _settings.Number("seed");
                Profile.SaveMatchInfo(match);
                break;
            default:
                var drawn = new DrawnMap(_settings, _door);
                _file = drawn.File;
                _allowed = new(drawn.Record);
                if (_door is Door.Room or Door.Versus)
                {
                    BeginRoom(drawn.Record);
                    return;
                }
                drawn.Record[CustomMapInfo.Data]["seed"] = _settings.Number("seed");
                if (_door == Door.Stage)
                    Profile.SelectCustomMap(drawn.Record);
                else
                    SelectOwnMap(drawn.Record);
                break;
        }
        Enter(id: null, others: 0);
    }

    private static void SelectOwnMap(Json drawn)
    {
        // Thousands of maps in a profile would cost more than the battles.
        Profile.SaveLocalMaps(Json.List());
        var map = Profile.CreateLocalMap();
        foreach (var field in (Field[])[CustomMapInfo.Type, CustomMapInfo.Category, CustomMapInfo.Data])
            map[field] = drawn[field];
        Profile.SaveLocalMap(map);
        Profile.SelectLocalMap(map["id"].Int);
    }

    private void BeginRoom(Json map)
    {
        var people = _settings.Number("people", usual: 1);
        var room = Json.Object().With("mode", "normal").With("mapInfo", map).With("playerData", Json.List());
        for (var person = 0; person < people; person++)
        {
            ChooseLoadout(person);
            var id = people == 1 ? Profile.GetUserId() : $"person {person + 1}";
            var player = project.game.Global.FormatPlayer(Json.Object().With("id", id));
            room["playerData"]
                .Add(
                    project.game.Global.CheckPlayer(room, player).With("isMaster", person == 0).With("num", person + 1)
                );
            project.game.Global.FormatRoom(room);
        }
        room["roomData"]["seed"] = _settings.Number("seed");
        if (people == 1)
        {
            Profile.SelectRoomInfo(room);
            Enter(id: null, others: 0);
            return;
        }
        // A room that has begun keeps its seed.
        var sent = RoomDataSerializer.EncodeRoom(room.With("running", true));
        foreach (var player in room["playerData"])
        {
            var received = RoomDataSerializer.DecodeRoom(sent)!.With("id", RoomId);
            Profile.SelectRoomInfo(received.With(GameSingleManager.OwnIdKey, player["id"]));
            Enter(player["id"].Text, people - 1);
        }
        if (_settings["leaves"]?.Split(',') is [var leaver, var second])
            _leaver = (int.Parse(leaver) % people, int.Parse(second));
    }

    /// <summary>The commander and the hero of the next person.</summary>
    private void ChooseLoadout(int person)
    {
        var commanders = GameCoreManager.single.GetCharacterList().Count(row => row.Show);
        var commander = (_settings.Number("commander") + person) % commanders;
        Profile.AddCharacter(commander, Profile.GetCharacterDefaultData());
        Profile.SelectCharacter(commander);
        Profile.heroMap = Json.Object();
        if (_settings.Has("hero"))
            Profile.AddHero(_settings.Number("hero"), Profile.GetHeroDefaultData());
    }

    private void Enter(string? id, int others)
    {
        var map = SelectedMap.Resolve(Profile.GetDifficulty());
        // The clock decides what is still open.
        map.TimeOut = Math.Min(map.TimeOut, LastSecond * 1000);
        if (_file.Count == 0)
            _file = MapArchive.Read(map.path);
        var core = new PlayGameCore();
        core.Init();
        core.SetUserId(Profile.GetBattleUserId());
        if (id is not null)
            core.SyncModule.Bind(_room.Join(id));
        core.SetRoomMode(master: _players.Count == 0, online: id is not null, room: map is RoomMap, others);
        core.StartRender(thread: false, null, null);
        WindowlessScene.Build(core, map, _file, record: null);
        _players.Add(new(core, _settings.Number("seed") + _players.Count, _allowed));
        core.Ready();
    }

    private void PlayToTheEnd()
    {
        var speed = _settings.Number("speed", usual: 1);
        // No player's clock counts: it stands still once their game has broken the battle off.
        for (
            var time = 0f;
            time < LongestSeconds && _players.Exists(player => !player.HasEnded);
            time += WindowlessScene.FrameTime * speed
        )
        {
            _room.Tick();
            _room.Deliver();
            foreach (var player in _players)
                player.Step(WindowlessScene.FrameTime * speed);
            if (_players[0].Core.RunTime / 1000 >= _settings.Number("givesUp", usual: int.MaxValue))
                _players[^1].GiveUp();
            if (_leaver is var (person, second) && _players[0].Core.RunTime / 1000 >= second)
                Leave(_players[person]);
        }
    }

    private void Leave(Player gone)
    {
        _leaver = null;
        if (gone.Core.Master)
            _room.ReplaceMaster();
        _players.Remove(gone);
        foreach (var player in _players)
            player.Core.OnPlayerLeave(gone.Core.UserId);
        gone.Core.Destroy();
    }

    private Problem? FindDifference()
    {
        var seen = _players[0].States;
        foreach (var guest in _players.Skip(1))
        {
            if (seen.DifferenceTo(guest.States) is { } difference)
                return new("somebody sees another battle", difference);
        }
        // These have no replay.
        if (_door is Door.Own or Door.Lesson)
            return null;
        var replay = WindowlessScene.Replay(_record, _file, _players[0].Record);
        return seen.DifferenceTo(replay) is { } other ? new("somebody sees another battle", other) : null;
    }
}
