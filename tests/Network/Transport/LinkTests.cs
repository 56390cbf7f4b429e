/*
 * Checks that closing a link frees the frames its client has not read, even while Run still waits
 * for a handler. DeafLink delivers one frame and then the end, and its writes hang until Abort.
 * The test sends frames, keeps weak references to them, closes the link and collects garbage until
 * they are gone.
 */
namespace Hexmarch.Tests;

using System.Runtime.CompilerServices;
using Hexmarch.Servers;

public sealed class LinkTests
{
    /// <summary>A program can leave one link after the other with megabytes unread, while its last frames wait for the database.</summary>
    [Fact]
    public async Task AClosedLinkKeepsNothingThatItsClientHasNotRead()
    {
        // Left open on purpose: the handler of the one frame waits for it, which holds Run back.
        var answer = new TaskCompletionSource<TimeSpan>();
        var link = new DeafLink();
        var running = link.Run(_ => true, () => 0, _ => answer.Task);
        var unread = SendSome(link);
        link.Close();
        Assert.True(
            SpinWait.SpinUntil(
                () =>
                {
                    GC.Collect();
                    return unread.TrueForAll(frame => !frame.IsAlive);
                },
                TimeSpan.FromSeconds(10)
            )
        );
        // Proves that the frames went while Run was still waiting, not because it had ended.
        Assert.False(running.IsCompleted);
        answer.SetResult(TimeSpan.Zero);
        await running;
    }

    // Apart, so that no local variable holds a frame.
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static List<WeakReference> SendSome(Link link) =>
        [
            .. Enumerable
                .Range(0, 10)
                .Select(_ =>
                {
                    var frame = new byte[1000];
                    link.Send(frame);
                    return new WeakReference(frame);
                }),
        ];

    /// <summary>Its client says one thing, and reads nothing.</summary>
    private sealed class DeafLink() : Link("")
    {
        /// <summary>
        /// Shared by the writes, so Abort makes each pending one fail with an IOException.
        /// </summary>
        private readonly TaskCompletionSource _aborted = new();
        private bool _hasSpoken;

        public override void OnPong(DateTimeOffset now) { }

        protected override ValueTask<Frame?> Read(Func<int, bool> hasBody, int longestBody)
        {
            // The first read yields a frame with an empty body, later ones null, the end of the
            // stream.
            Frame? frame = _hasSpoken ? null : new(1, []);
            _hasSpoken = true;
            return new(frame);
        }

        protected override ValueTask Write(byte[] frame) => new(_aborted.Task);

        protected override void Abort() => _aborted.TrySetException(new IOException());
    }
}
