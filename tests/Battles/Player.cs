/*
 * Runs one person's match core and tells how the battle went. The constructor lays Expectations
 * around States and gives the core a proxy as its page. From then on each Step moves the core
 * forward and lets the RandomPerson act, while the proxy notes the calls from which HasEnded,
 * Settlement and Problems are answered.
 */
namespace Hexmarch.Tests;

using System.Reflection;
using global::Game;

/// <summary>A person in a battle: the match core of their game, what its page hears, and what they do.</summary>
internal sealed class Player
{
    private readonly Expectations _expectations;
    private readonly RandomPerson _person;
    private readonly Screen _screen;
    /// <summary>
    /// Below any real frame, so that the first one counts as new.
    /// </summary>
    private int _frame = -1;

    /// <param name="core">Its world is built.</param>
    public Player(PlayGameCore core, int seed, Permissions? allowed = null)
    {
        Core = core;
        // One object with two faces: the core calls it as its callback, and we read it as a
        // Screen. DispatchProxy derives from Screen, so that class must not be sealed and needs a
        // constructor without parameters.
        var screen = DispatchProxy.Create<PlayGameCoreCallback, Screen>();
        _screen = (Screen)(object)screen;
        core.SetCallback(screen);
        States = new(core.GameModule.GameLogicModule, core);
        _expectations = new(core, States, allowed);
        _person = new(core, seed);
    }

    public PlayGameCore Core { get; }
    public States States { get; }
    public object?[] Record => Core.GameModule.RecordModule.GetData();
    /// <summary>
    /// An error counts as an end, too, so whoever waits for the end does not wait for a battle that
    /// has broken off.
    /// </summary>
    public bool HasEnded => _screen.HasEnded || _screen.Error is not null;
    public Json? Settlement => _screen.Settlement;
    public IEnumerable<Problem> Problems =>
        _screen.Error is { } error
            ? _expectations.Problems.Append(new("the battle is broken off", error))
            : _expectations.Problems;

    public void Step(float seconds)
    {
        Core.OnUpdate(seconds);
        Core.Update(seconds);
        // The master ends it with a click.
        if (_screen.AllAreOut && Core.Master)
            Core.FastEnd();
        Act();
    }

    /// <summary>Once a frame.</summary>
    public void Act()
    {
        var frame = Core.GameModule.FrameModule.CurrentFrame;
        // Several steps can fall into one frame: for frames 7, 7 and 8 the person looks twice, not
        // three times.
        if (frame != _frame)
            _person.Look(frame);
        _frame = frame;
    }

    public void GiveUp() => _person.GiveUp();

    /// <summary>What the battle's page hears.</summary>
    public class Screen : DispatchProxy
    {
        public bool HasEnded { get; private set; }
        public Json? Settlement { get; private set; }
        public string? Error { get; private set; }
        public bool AllAreOut { get; private set; }

        protected override object? Invoke(MethodInfo? method, object?[]? arguments)
        {
            // Calls without a case are ignored and answered with null.
            switch (method!.Name)
            {
                case nameof(PlayGameCoreCallback.OnHandleEnd):
                    HasEnded = true;
                    return "the result";
                case nameof(PlayGameCoreCallback.OnSettlement):
                    Settlement = (Json)arguments![0]!;
                    break;
                case nameof(PlayGameCoreCallback.OnSyncError):
                    Error = (string)arguments![0]!;
                    break;
                case nameof(PlayGameCoreCallback.OnAllDie):
                    AllAreOut = true;
                    break;
            }
            return null;
        }
    }
}
