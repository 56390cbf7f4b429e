/*
 * Stands in front of another FrameHandle: it passes every call on, and writes down the state as
 * text at every fiftieth frame. Two such records of one battle can then be compared frame by
 * frame.
 */
namespace Hexmarch.Tests;

using System.Text;
using global::Core;
using global::Game;

/// <summary>What one player, or a replay, sees of a battle: its whole state, now and then.</summary>
internal sealed class States(GameLogicModule logic, FrameHandle inner) : FrameHandle
{
    private const int FramesApart = 50;

    private readonly Dictionary<int, string> _states = [];

    public void FrameFinish(int frame)
    {
        if (frame % FramesApart == 0)
        {
            var state = new MatchState();
            state.Take(frame, logic);
            var text = new StringBuilder();
            state.WriteTo(text);
            // A frame that is played again replaces its entry.
            _states[frame] = $"{text}";
        }
        inner.FrameFinish(frame);
    }

    public void Frame(int frame, object?[] data) => inner.Frame(frame, data);

    public void HandleAction(object?[] data, Action<string>? result) => inner.HandleAction(data, result);

    public void HandleResult(object?[] data, string result) => inner.HandleResult(data, result);

    /// <summary>The first frame that differs, and what does.</summary>
    public string? DifferenceTo(States other)
    {
        foreach (var (frame, state) in _states)
        {
            // A frame that only one of them has is no difference, so a shorter record can agree
            // with a longer one.
            if (!other._states.TryGetValue(frame, out var seen) || state == seen)
                continue;
            var (one, two) = state
                .Split('\n')
                .Zip(seen.Split('\n'))
                .FirstOrDefault(lines => lines.First != lines.Second);
            return $"from frame {frame} on: {one} / {two}";
        }
        return null;
    }
}
