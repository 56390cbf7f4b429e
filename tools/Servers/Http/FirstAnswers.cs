namespace Hexmarch.Servers;

using Kiv.Ashwyrm;
using Microsoft.AspNetCore.Http;
using Microsoft.Extensions.Primitives;

/// <summary>
/// The answers to the latest changes. A client that gets no answer sends its request again with the same id, and must
/// not act twice. They are kept in memory, because answers to logins hold tokens.
/// </summary>
public sealed class FirstAnswers(TimeProvider time)
{
    private const int KeptSeconds = 600;
    private const int MaxLetters = 32 << 20;

    private readonly Lock _lock = new();
    private readonly Dictionary<string, Answer> _answers = [];
    private readonly Queue<(string Key, long Time)> _byAge = [];
    private long _letters;

    /// <summary>The first answer to this request, or else what <paramref name="act"/> answers now.</summary>
    public string Get(HttpContext http, Func<string> act)
    {
        var id = http.Request.Headers[Api.RequestIdHeader].ToString();
        if (id.Length == 0)
            return act();
        var key = Secrets.Hash($"{http.Request.Method} {http.Request.Path} {http.Request.Headers["token"]} {id}");
        lock (_lock)
        {
            if (_answers.TryGetValue(key, out var first))
            {
                http.Response.Headers.SetCookie = first.Cookies;
                return first.Text;
            }
            var text = act();
            Keep(key, new(text, http.Response.Headers.SetCookie));
            return text;
        }
    }

    private void Keep(string key, Answer answer)
    {
        var now = time.Seconds();
        _answers.Add(key, answer);
        _byAge.Enqueue((key, now));
        _letters += answer.Text.Length;
        while (_byAge.TryPeek(out var oldest) && (_letters > MaxLetters || oldest.Time < now - KeptSeconds))
        {
            _byAge.Dequeue();
            _answers.Remove(oldest.Key, out var old);
            _letters -= old.Text.Length;
        }
    }

    private readonly record struct Answer(string Text, StringValues Cookies);
}
