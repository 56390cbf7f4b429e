namespace Hexmarch.Tests.Match;

using global::Game.Managers;
using Kiv;

/// <summary>Steps in the replay scene that several tests take.</summary>
internal static class Replays
{
    /// <summary>The rules' hash of the world, and every building as the view shows it.</summary>
    public static string Fingerprint(GameDriver game)
    {
        game.Play(0.5f);
        var hash = PlayerService.single.BetweenFrames(game.Match.GameModule.GameLogicModule.ComputeStateHash);
        var buildings = game.Buildings.Select(build =>
            $"{build.State.Id}:{build.State.IdentityNumber}:{build.State.Health}"
        );
        return $"{hash} {string.Join(' ', buildings)}";
    }

    public static void Open(GameDriver game, Index record)
    {
        GameSingleManager.single.SelectRecord(GameSingleManager.single.GetRecords().ElementAt(record)["id"].Int);
        game.JumpTo("Record");
    }

    /// <summary>Clicks the time bar at this part of its length.</summary>
    public static void SeekTo(GameDriver game, float part)
    {
        var bar = game.Find("timeBar").Bounds;
        game.Click(game.PlaceOf("timeBar") + new System.Numerics.Vector2((part - 0.5f) * bar.Width, 0));
        game.Frames(2);
    }

    public static void WatchToTheEnd(GameDriver game)
    {
        game.Click("REPLAY_SPEED_4");
        game.PlayUntil(() => game.IsOver, "the end of the replay", seconds: 300);
    }
}
