namespace Hexmarch.Tests;

using System.Numerics;
using global::Core.Defines;
using global::Game.Elements;
using global::Game.Scripts.Helper;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Hexmarch.Tests.Monkeys;
using Kiv;
using static SDL.SDL3;

/// <summary>
/// The test's eyes inside the game's process. It only reads. For each line of the standard input, a text key or a
/// control's name, it writes a line on what the screen shows. A file whose path it reads there stays open.
/// </summary>
internal static class Onlooker
{
    private const int TitleBarHeight = 20;
    private static readonly TimeSpan RetryTime = TimeSpan.FromSeconds(1);

    private static readonly List<FileStream> Files = [];

    public static void AnswerQuestions()
    {
        // Windows has other code pages for its console.
        using var questions = new StreamReader(Console.OpenStandardInput());
        while (questions.ReadLine() is { } text)
        {
            if (File.Exists(text))
                Files.Add(new(text, FileMode.Open, FileAccess.Read, FileShare.ReadWrite));
            var answer = new TaskCompletionSource<Json>();
            // What is posted before the stage begins is lost.
            do
            {
                Stage.MainThread.Post(() => answer.TrySetResult(Look(text)));
            } while (!answer.Task.Wait(RetryTime));
            Console.WriteLine($"onlooker: {answer.Task.Result}");
        }
    }

    private static Json Look(string text)
    {
        var sight = new Sight();
        var local = NodeTexts.Local(text);
        var (frame, hash) = PlayerService.single.BetweenFrames(Moment);
        var control = sight.Controls.LastOrDefault(one =>
            sight.WordsOn(one).Contains(local) && sight.CanPress(one) && one.Source is not Element { IsEnabled: false }
        );
        return Json.Object()
            .With("place", sight.Place)
            .With("texts", Json.List(new ScreenContent().Texts.Select(shown => (Json)shown)))
            .With("titleBar", ToXPoints([new(GameWindow.Size.X / 2, GameWindow.Size.Y + TitleBarHeight / 2)]))
            .With("control", ToXPoints(control is null ? [] : [Sight.MiddleOf(control)]))
            .With("gesture", ToXPoints(Gesture()))
            .With("march", ToXPoints(March()))
            .With("frame", frame)
            .With("hash", hash);
    }

    /// <summary>The way of the guide's hand. A single point is a click.</summary>
    private static IEnumerable<Vector2> Gesture()
    {
        if (Scenes.FindAll<GuideSpotlight>().Find(tip => tip.IsShown && tip.hand.IsShown) is not { } tip)
            yield break;
        if (tip.frame.IsShown)
            yield return tip.frame.Rect.WorldPoint(new(0.5f));
        foreach (var ring in tip.rings.Where(ring => ring.IsShown))
            yield return new(ring.SceneObject.Position.X, ring.SceneObject.Position.Y);
    }

    /// <summary>From a random building of the player to one beside it.</summary>
    private static IEnumerable<Vector2> March()
    {
        if (Scenes.Find<BattleView>() is not { } view)
            return [];
        var seen = BigGameService.single.Builds.Where(build => view.IsClearOfHud(build.GetPosition())).ToList();
        var ways = new List<BuildElement[]>();
        foreach (var from in seen.Where(build => build.State.Relation == Relation.Self))
            ways.AddRange(seen.Where(to => to != from && HasRoad(from, to)).Select(to => new[] { from, to }));
        return ways.Count == 0 ? [] : ways[Random.Shared.Next(ways.Count)].Select(PlaceOf);

        static bool HasRoad(BuildElement from, BuildElement to) => RoadService.single.HasRoad(from.Offset, to.Offset);
        Vector2 PlaceOf(BuildElement build) => MathTools.ToUIVector2(view.Camera.ToScreen(build.GetPosition()));
    }

    /// <summary>The match's last frame, and the state after it.</summary>
    private static (int Frame, int Hash) Moment()
    {
        var match = PlayerService.single.GameModule!;
        return (match.FrameModule.CurrentFrame, match.GameLogicModule.ComputeStateHash());
    }

    /// <summary>On the whole screen, which X counts from the top left.</summary>
    private static unsafe Json ToXPoints(IEnumerable<Vector2> points)
    {
        using var windows = SDL_GetWindows()!;
        int x,
            y;
        SDL_GetWindowPosition(windows[0], &x, &y);
        var (left, bottom) = (x, y + GameWindow.Size.Y - 1);
        return Json.List(points.Select(point => (Json)$"{left + (int)point.X} {bottom - (int)point.Y}"));
    }
}
