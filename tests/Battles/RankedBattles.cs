/*
 * Plays several ranked matches at once on one host and gathers what went wrong in each. Play opens
 * a room for every case, then PlayAll steps the host and lets the people act until as many rooms
 * have closed as were opened, or the time is up. Only then is each match judged: by its players'
 * own problems, by its result, and by comparing what the first person saw with what the others and
 * a replay saw.
 */
namespace Hexmarch.Tests;

using global::Game.Defines;
using global::Game.Managers;
using global::Game.Spaces;
using Kiv;

/// <summary>
/// Ranked matches side by side on one room host, with people and bots. The host draws the map's file and the bots itself, so a case may
/// need a few runs to fail again.
/// </summary>
internal sealed class RankedBattles : IDisposable
{
    private const int LongestSeconds = 300;

    private readonly HostRig _host = new();
    private readonly List<Match> _matches = [];

    private sealed record Match(Settings Settings, string Room, RoomClient[] Clients, Player[] Players);

    public void Dispose() => _host.Dispose();

    public static List<(Settings Settings, Problem Problem)> Play(IEnumerable<Settings> cases)
    {
        using var errors = new ThreadErrors();
        using var battles = new RankedBattles();
        foreach (var settings in cases)
            battles.Open(settings);
        // The checks are lazy and run their replays here, while the host is still open and before
        // errors.First is read.
        var found = battles.PlayAll().ToList();
        // An error is known by its thread, not by its match, so it is listed under the first case.
        if (errors.First is { } error)
            found.Add((battles._matches[0].Settings, error));
        return found;
    }

    private void Open(Settings settings)
    {
        var room = $"room {_matches.Count}";
        var mode = GameCoreManager.single.GetMatchMap(settings.Number("map"))!;
        var people = settings.Number("people", usual: 1);
        // The people take the first seats: with 4 seats and people=2 these are person 1, person 2,
        // bot 3 and bot 4.
        var names = Enumerable
            .Range(1, mode.PlayerNumber)
            .Select(seat => seat > people ? $"bot {seat}" : $"person {seat}");
        // Replaced for every room, so that its loadouts follow the settings of this case.
        _host.Describing = (_, loadout) => Choose(loadout, settings);
        _host.Open(room, mode.Id, [.. names]);
        RoomClient[] clients = [.. names.Take(people).Select(name => _host.Enter(room, name))];
        Player[] players =
        [
            .. clients.Select((client, number) => new Player(client.Core, settings.Number("seed") + number)),
        ];
        _matches.Add(new(settings, room, clients, players));
    }

    private IEnumerable<(Settings Settings, Problem Problem)> PlayAll()
    {
        for (var time = 0f; time < LongestSeconds && _host.Closed.Count < _matches.Count; time += HostRig.FrameTime)
        {
            _host.Step();
            foreach (var (settings, _, _, players) in _matches)
            {
                foreach (var player in players)
                    player.Act();
                // Left out, the limit lies beyond the longest match and nobody gives up. Otherwise
                // the last person does, again after each later step.
                if (time >= settings.Number("givesUp", usual: int.MaxValue))
                    players[^1].GiveUp();
            }
        }
        return _matches.SelectMany(match => ProblemsOf(match).Select(problem => (match.Settings, problem)));
    }

    private static void Choose(Json loadout, Settings settings)
    {
        var commanders = GameCoreManager.single.GetCharacterList().Where(row => row.Show).ToList();
        // The number is a place among the shown rows, counted from 0, and not an id; left out, it
        // is the first.
        loadout["characterId"] = commanders[settings.Number("commander")].Id;
        if (settings.Has("hero"))
        {
            loadout["heroList"] = Json.List([
                GameSingleManager.single.FormatHero(
                    settings.Number("hero"),
                    GameSingleManager.single.GetHeroDefaultData()
                ),
            ]);
        }
    }

    private IEnumerable<Problem> ProblemsOf(Match match)
    {
        foreach (var problem in match.Players.SelectMany(player => player.Problems))
            yield return problem;
        var first = match.Players[0];
        if (Results.Check(first) is { } wrongResult)
            yield return wrongResult;
        foreach (var other in match.Players.Skip(1).Select(player => player.States).Append(Replay(match)))
        {
            if (first.States.DifferenceTo(other) is { } difference)
                yield return new("somebody sees another battle", difference);
        }
    }

    private States Replay(Match match)
    {
        var map = match.Clients[0].Map;
        var room = RoomDataSerializer.DecodeRoom(_host.Records[match.Room])!.With("id", match.Room);
        GameSingleManager.single.SelectMatchInfo(Json.Object().With("roomInfo", room));
        // The frames are those the first person recorded. The host's record only gives the room,
        // which is selected before the scene is built.
        return WindowlessScene.Replay(MatchRecord.Describe(map), MapArchive.Read(map.path), match.Players[0].Record);
    }
}
