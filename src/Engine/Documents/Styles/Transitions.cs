namespace Hexmarch.Engine.Documents;

using Kiv;

/// <summary>The duration and easing of one property's transition.</summary>
internal readonly record struct TransitionTiming(float Seconds, EaseType Ease, float Delay);

/// <summary>
/// What a style sheet's <c>transition</c> says: a timing for some properties, or for all that have none of their own.
/// </summary>
internal sealed class Transitions
{
    private readonly Dictionary<StyleKey, TransitionTiming> _timings = [];
    private TransitionTiming? _others;

    public void Add(IEnumerable<StyleKey>? keys, TransitionTiming timing)
    {
        if (keys is null)
        {
            _others = timing;
        }
        else
        {
            foreach (var key in keys)
                _timings[key] = timing;
        }
    }

    public TransitionTiming? For(StyleKey key) => _timings.TryGetValue(key, out var timing) ? timing : _others;
}
