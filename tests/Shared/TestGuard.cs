[assembly: AssemblyFixture(typeof(Hexmarch.Tests.TestGuard))]
[assembly: Hexmarch.Tests.FailOnLoggedErrors]

namespace Hexmarch.Tests;

using System.Reflection;
using Kiv;
using Xunit.Sdk;
using Xunit.v3;

/// <summary>
/// Stands around every test, its constructor and its Dispose: no unexpected error, no log switch left changed.
/// </summary>
public sealed class TestGuard : INotifyTestLifecycle
{
    private LogSwitches _before;

    public TestGuard()
    {
        // The levels are loaded before any test has named its content, so they are all off, whichever test runs first.
        using (PlatformLog.Capture())
            _before = LogSwitches.Read();
        PlatformLog.ErrorLogged += Errors.Record;

        // An unexpected error is printed with the test that it fails; expected ones would only bury it.
        var console = PlatformLog.Sink;
        PlatformLog.Sink = (level, text) =>
        {
            if (level != Severity.Error)
                console(level, text);
        };
    }

    public void OnTestStarting(IXunitTest test)
    {
        Errors.Reset();
        _before = LogSwitches.Read();
    }

    public void OnTestFinished(IXunitTest test)
    {
        var after = LogSwitches.Read();
        _before.Restore();
        Errors.ExpectNone();
        if (after != _before)
            throw new XunitException($"The test left the log's switches changed: {after}");
    }

    private readonly record struct LogSwitches(
        Action<Severity, string> Sink,
        bool Debug,
        bool Process,
        bool Data,
        bool Info,
        bool Action,
        bool Warn,
        bool Error
    )
    {
        public static LogSwitches Read()
        {
            var levels = LogTools.settings;
            return new(
                PlatformLog.Sink,
                LogTools.debug,
                levels.process,
                levels.data,
                levels.info,
                levels.action,
                levels.warn,
                levels.error
            );
        }

        public void Restore()
        {
            PlatformLog.Sink = Sink;
            LogTools.debug = Debug;
            var levels = LogTools.settings;
            levels.process = Process;
            levels.data = Data;
            levels.info = Info;
            levels.action = Action;
            levels.warn = Warn;
            levels.error = Error;
        }
    }
}

/// <summary>Makes an unexpected error the failure of the test itself, and not of its clean-up.</summary>
[AttributeUsage(AttributeTargets.Assembly)]
public sealed class FailOnLoggedErrorsAttribute : BeforeAfterTestAttribute
{
    public override void After(MethodInfo methodUnderTest, IXunitTest test) => Errors.ExpectNone();
}
