namespace Hexmarch.Tests;

using Kiv;

public sealed class LogToolsTests : IDisposable
{
    private readonly LogCapture _log;

    public LogToolsTests()
    {
        Switch(false);
        _log = new();
    }

    public void Dispose()
    {
        _log.Dispose();
        LogTools.debug = true;
        Switch(false);
    }

    [Fact]
    public void ALevelWritesOnlyWhenItIsSwitchedOn()
    {
        Write();
        Assert.Equal(["<color=#FFD500>log</color>"], _log.Texts);

        Switch(true);
        Write();
        Assert.Equal(
            [
                "<color=#FFD500>log</color>",
                "<color=#FFD500>log</color>",
                "<color=#55FF00>process\nends</color>",
                "<color=#00D5FF>info 1.50</color>",
                "<color=#FF0080></color>",
                "<color=orange>warn</color>",
                "<color=red>error</color>",
                "<color=white>[ SEND ] Data: {}</color>",
            ],
            _log.Texts
        );
        Assert.All(_log.Lines, line => Assert.Equal(Severity.Info, line.Level));

        LogTools.debug = false;
        Write();
        LogTools.LogTime("never", () => Assert.Fail("it ran"));
        Assert.Equal(8, _log.Lines.Count);

        static void Write()
        {
            LogTools.Log("log\r\n");
            LogTools.Process("process\nends\n");
            LogTools.Info("info {0:F2}", [1.5f]);
            LogTools.Action(null);
            LogTools.Warn("warn");
            LogTools.Error("error");
            LogTools.Data("Send", "Data", "{}");
        }
    }

    [Fact]
    public void AnInvalidFormatStringDoesNotThrow()
    {
        LogTools.Log("{\"gold\": {0}}", [5]);
        Assert.Contains("\"gold\"", _log.Texts.Single());
        Assert.Contains("5", _log.Texts.Single());
    }

    private static void Switch(bool on)
    {
        var levels = LogTools.settings;
        levels.process = levels.data = levels.info = levels.action = levels.warn = levels.error = on;
    }
}
