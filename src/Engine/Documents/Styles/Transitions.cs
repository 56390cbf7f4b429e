namespace Hexmarch.Engine.Documents;

using Kiv;

/// <summary>The duration and easing of one property's transition.</summary>
internal readonly record struct Glide(float Seconds, EaseType Ease, float Delay);

/// <summary>
/// What a style sheet's <c>transition</c> says: a timing for some properties, or for all that have none of their own.
/// </summary>
internal sealed class Transitions
{
    private readonly Dictionary<StyleKey, Glide> _glides = [];
    private Glide? _others;

    public void Add(IEnumerable<StyleKey>? keys, Glide glide)
    {
        if (keys is null)
            _others = glide;
        else
        {
            foreach (var key in keys)
                _glides[key] = glide;
        }
    }

    public Glide? For(StyleKey key) => _glides.TryGetValue(key, out var glide) ? glide : _others;
}
