namespace Hexmarch.Tests.Monkeys;

using global::Game.Managers;
using Hexmarch.Engine;
using Xunit.Sdk;

/// <summary>
/// Plays the game at random, with a new profile. It fails on a logged error, on a screen without a way out, and on a
/// profile that does not load again. Offline, an outing and a seed always give the same run.
/// </summary>
public sealed partial class Monkey : IDisposable
{
    /// <summary>After so many inputs in one place, the monkey has to show that it can leave.</summary>
    private const int LongestStay = 400;
    private const int InputsPerDrawing = 100;

    /// <summary>Software GL needs seconds for a larger window.</summary>
    private const int WidestDrawing = 2100;

    private readonly Outing _outing;
    private readonly int _seed;
    private readonly Random _random;
    private readonly FixedChance? _chance;
    private readonly TestServers? _servers;
    private readonly GameDriver _game;
    private readonly Action<string> _browserBefore = App.Browser;

    public Monkey(Outing outing, int seed)
    {
        _outing = outing;
        _seed = seed;
        _random = new(seed);
        _servers = outing.IsOnline ? StartServers() : null;
        _chance = outing.IsOnline ? null : new();
        var language = _random.OneOf(GameDriver.English, GameDriver.Chinese);
        _game = new(language, _servers?.Address ?? "") { IsInLockStep = !outing.IsOnline };
        App.Browser = address => Diary.Add($"the browser opens {address}");
        Clipboard.Text = "pasted";
    }

    /// <summary>One line for each input.</summary>
    public List<string> Diary { get; } = [];

    /// <summary>The number of inputs in each <see cref="Sight.Place"/>.</summary>
    public Dictionary<string, int> Visits { get; } = [];

    private static GameSingleManager Profile => GameSingleManager.single;

    public void Run(int inputs)
    {
        try
        {
            FixedChance.Reseed(_random);
            _game.Launch();
            _game.WaitForScene("Login");
            _outing.Begin(_game, _random);
            Roam(inputs);
            FindWayOut();
            RestartAndCheckProfile();
            Errors.ExpectNone();
        }
        catch (Exception failure)
        {
            throw new XunitException(Describe(failure, inputs));
        }
        finally
        {
            File.WriteAllLines($"{FileStem()}.txt", Diary);
        }
    }

    public void Dispose()
    {
        InputState.LetGo();
        _game.Dispose();
        _servers?.Dispose();
        _chance?.Dispose();
        App.Browser = _browserBefore;
    }

    /// <summary>With a room host, and other people's maps in the workshop.</summary>
    private static TestServers StartServers()
    {
        var servers = new TestServers();
        servers.StartRoomHost();
        servers.Publish("Ben", campaignMap: 1, new("Two fields", "A small map.", Json.Object(), Json.List(), ""));
        servers.Publish("Cleo", campaignMap: 6, new("山丘", "", Json.Object(), Json.List([(Json)1]), ""));
        return servers;
    }

    private void Roam(int inputs)
    {
        var place = "";
        var arrivedAt = 0;
        for (var input = 0; input < inputs; input++)
        {
            var sight = Look();
            Visits[sight.Place] = Visits.GetValueOrDefault(sight.Place) + 1;
            if (sight.Place != place)
                (place, arrivedAt) = (sight.Place, input);

            Diary.Add($"{input} {place}: ");
            GiveInput(sight);
            if (input % InputsPerDrawing == InputsPerDrawing - 1 && GameWindow.Size.X <= WidestDrawing)
                _game.Draw();
            if (input - arrivedAt == LongestStay)
                FindWayOut();
            if (App.ExitCode is not null)
                RestartAndCheckProfile();
            Errors.ExpectNone();
        }
    }

    private Sight Look()
    {
        // Particles and the like draw as many numbers as they please.
        FixedChance.Reseed(_random);
        var sight = new Sight();
        // A room host does not hurry for us.
        var isRanked = _game.Scene == "Single" && _game.Page.state["mapType"].Text == "Match";
        _game.IsRealTime = _game.Page.state["common"]["hasAccount"].Flag && (isRanked || sight.IsInQueue);
        return sight;
    }

    private void RestartAndCheckProfile()
    {
        Diary.Add("restart");
        _game.IsRealTime = false;
        _chance?.SleepOverNight();
        // Midnight pays for the tasks of the day before.
        if (Profile.IsLogin())
            Profile.InitUserDaily();
        var before = Profile.IsLogin() && !_outing.IsOnline ? Belongings() : null;
        var replays = Profile.IsLogin() ? Profile.GetRecords().Count : 0;
        _game.Restart();
        _game.Resize(1280, 720);
        _game.PressPlay();
        _game.RunUntil(() => _game.Scene != "Login" || _game.Shows("LOGIN_LEARN"), "the first scene after the restart");
        if (_game.Scene == "Login")
            _game.Click("LOGIN_LEARN");
        _game.RunUntil(() => _game.Scene != "Login", "the first lesson");
        _game.WaitForScene(_game.Scene);
        Assert.DoesNotContain(_game.Folder.Files, file => file.EndsWith(".damaged"));
        if (before is null)
            return;
        Assert.Equal(before, Belongings());
        // A battle that the end of the program has cut short is one more.
        Assert.InRange(Profile.GetRecords().Count, replays, replays + 1);
    }

    private static string Belongings()
    {
        var saved = Profile.GetSaveUserData();
        string[] kept = ["characterMap", "challengeMapMap", "buildConfig", "strengthenMap", "preSelectPresets"];
        return $"{Profile.GetUserAttr("gold")} gold, {Profile.GetLocalMaps().Count} maps, "
            + string.Join(", ", kept.Select(key => saved[key]));
    }

    private string FileStem()
    {
        var folder = Directory.CreateDirectory(Path.Combine(Places.Root, "out", "monkey"));
        return Path.Combine(folder.FullName, $"{_outing.Name}-{_seed}");
    }

    private string Describe(Exception failure, int inputs)
    {
        var file = FileStem();
        if (Stage.World is not null)
            File.WriteAllBytes($"{file}.png", Screenshots.Draw(Stage.Step).ToPng());
        return $"""
            The monkey has found a fault. To see it again: ./test --monkey {_outing.Name} {_seed} {inputs}
            {(failure is XunitException ? failure.Message : failure)}
            Its last inputs (all are in {file}.txt, beside a picture of the screen):
            {string.Join('\n', Diary.TakeLast(8))}
            """;
    }
}
