/// <summary>The runtime calls this in a process whose DOTNET_STARTUP_HOOKS names this assembly. It has no namespace.</summary>
internal static class StartupHook
{
    public static void Initialize() =>
        new Thread(Hexmarch.Tests.Onlooker.AnswerQuestions) { IsBackground = true }.Start();
}
