namespace Hexmarch;

using System.Runtime.InteropServices;
using Game.ClientServer;
using Game.Defines;
using Game.Managers;
using Game.Spaces;
using Hexmarch.Engine;
using Kiv;
using Kiv.ClientServer;

/// <summary>The program as a room host: no window, no sound, only the matches that the centre assigns to it.</summary>
public static class RoomHostProgram
{
    /// <summary>Holds the manager service's token. It is no switch, since every user of a machine can read those.</summary>
    public const string TokenVariable = "HEXMARCH_MANAGER_TOKEN";

    /// <summary>Set by servers that have started the host: it ends when its standard input does, also when they are killed.</summary>
    public const string InputVariable = "HEXMARCH_ENDS_WITH_INPUT";

    /// <summary>A match frame leaves at most one pass of the loop late.</summary>
    public const int PassesPerSecond = 125;

    /// <summary>Runs until it is stopped. The exit code is 1 when the first connection fails.</summary>
    public static int Run(string server)
    {
        var stop = new CancellationTokenSource();
        using var interrupt = PosixSignalRegistration.Create(PosixSignal.SIGINT, Stop);
        using var terminate = PosixSignalRegistration.Create(PosixSignal.SIGTERM, Stop);

        if (Environment.GetEnvironmentVariable(InputVariable) is not null)
            new Thread(StopAfterInput) { IsBackground = true }.Start();

        Machine.Headless = true;
        Stage.Begin();
        Composition.Connect();
        InstallClientRules();
        if (Environment.GetEnvironmentVariable(TokenVariable) is { Length: > 0 } token)
            Manager.settings.authToken = token;
        Project.Server = server;
        ClientServerMode.OnConnectionChanged += QuitUnlessConnected;
        new SceneObject("Server").Add<ServerSpace>();

        HeadlessLoop.Run(PassesPerSecond, () => App.ExitCode is null && !stop.IsCancellationRequested);
        ClientServerMode.OnConnectionChanged -= QuitUnlessConnected;
        Stage.End();
        return App.ExitCode ?? 0;

        void StopAfterInput()
        {
            Console.OpenStandardInput().CopyTo(Stream.Null);
            stop.Cancel();
        }

        void Stop(PosixSignalContext signal)
        {
            signal.Cancel = true;
            stop.Cancel();
        }
    }

    /// <summary>A host reads rooms and loadouts with the client's own code, so that both build the same world.</summary>
    public static void InstallClientRules()
    {
        project.game.Global.InitRoomFormat();
        ServerGameCore.PlayerRules = new ProfileRules();
    }

    public static void QuitUnlessConnected(bool isConnected)
    {
        if (!isConnected && !ClientServerMode.IsSwitchingZone)
            App.Quit(1);
    }

    private sealed class ProfileRules : IPlayerRules
    {
        public PlayerRenderConfig CreateRenderConfig()
        {
            var profile = GameSingleManager.single;
            return new()
            {
                DefaultBuildConfig = profile.GetDefaultBuildConfig(),
                DefaultHeroInfo = profile.GetDefaultHeroInfo(),
                FormatBuildConfigFunc = profile.FormatBuildConfig,
                FormatHeroInfoFunc = profile.FormatHeroInfo,
            };
        }

        public bool IsFeatureUnlocked(string feature, int trophy) =>
            TrophyUnlock.IsUnlocked(TrophyUnlock.KindFeature, feature, trophy);
    }
}
