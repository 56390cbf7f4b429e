/*
 * Splits a test run over two threads: the console runner works on a pool thread, while the thread
 * that calls Run executes what arrives in a shared queue. The executor does not run its test cases
 * directly; it queues them and returns a task that ends when the queue has worked them off. Run
 * therefore has to be called on the thread that owns the window. When the runner ends, the queue
 * closes, the loop runs out and the window is closed.
 */
using Hexmarch.Tests;

[assembly: TestFramework(typeof(MainThreadTests))]

namespace Hexmarch.Tests;

using System.Collections.Concurrent;
using System.Reflection;
using Hexmarch.Engine;
using Xunit.Runner.InProc.SystemConsole;
using Xunit.Sdk;
using Xunit.v3;

/// <summary>
/// The runner works on a thread of its own and sends the tests over to the main one, where the window lives: drawing
/// from any other thread silently does nothing. So these tests are never asynchronous; they step frames and look.
/// </summary>
public sealed class MainThreadTests : XunitTestFramework
{
    /// <summary>
    /// Static, because Run and the executor hold no reference to each other.
    /// </summary>
    private static readonly BlockingCollection<Action> Work = [];

    public static int Run(string[] args)
    {
        var runner = Task.Run(() => ConsoleRunner.Run(args));
        // Runs after a failed runner too; without it the loop below would wait for ever.
        runner.ContinueWith(_ => Work.CompleteAdding());
        foreach (var work in Work.GetConsumingEnumerable())
            work();
        GameWindow.Close();
        // Rethrows what made the runner fail, wrapped in an AggregateException.
        return runner.Result;
    }

    protected override ITestFrameworkExecutor CreateExecutor(Assembly assembly) =>
        new Executor(new XunitTestAssembly(assembly, null, null, null, null, null, assembly.GetName().Version));

    private sealed class Executor(IXunitTestAssembly assembly) : XunitTestFrameworkExecutor(assembly)
    {
        public override ValueTask RunTestCases(
            IReadOnlyCollection<IXunitTestCase> testCases,
            IMessageSink messages,
            ITestFrameworkExecutionOptions options,
            CancellationToken cancellation
        )
        {
            var done = new TaskCompletionSource();
            // The queue does not carry async-local values along, so the caller's context is
            // captured here and restored around the run.
            var context = ExecutionContext.Capture()!;
            Work.Add(() =>
                ExecutionContext.Run(
                    context,
                    _ =>
                    {
                        try
                        {
                            // Blocks until all given cases are done, so the loop takes no other
                            // work meanwhile.
                            Run(testCases, messages, options, cancellation).AsTask().GetAwaiter().GetResult();
                            done.SetResult();
                        }
                        catch (Exception error)
                        {
                            // Handed to the waiting runner; thrown from here, it would end the
                            // loop in Run and leave the task open.
                            done.SetException(error);
                        }
                    },
                    null
                )
            );
            return new(done.Task);
        }

        private async ValueTask Run(
            IReadOnlyCollection<IXunitTestCase> tests,
            IMessageSink messages,
            ITestFrameworkExecutionOptions options,
            CancellationToken cancellation
        )
        {
            if (SharedRun.Wanted() is { } shared)
                await shared.Run(TestAssembly, tests, messages, options, cancellation);
            else
                await base.RunTestCases(tests, messages, options, cancellation);
        }
    }
}
