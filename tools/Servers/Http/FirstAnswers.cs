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
    private readonly Dictionary<string, Lazy<Answer>> _answers = [];
    private readonly Queue<(string Key, int Letters, long Time)> _byAge = [];
    private long _letters;

    /// <summary>
    /// The first answer to this request, or else what <paramref name="act"/> answers now. Only a request with the same id
    /// waits for that: a password takes 70 ms.
    /// </summary>
    public string Get(HttpContext http, Func<string> act)
    {
        var id = http.Request.Headers[Api.RequestIdHeader].ToString();
        if (id.Length == 0)
            return act();
        var key = Secrets.Hash($"{http.Request.Method} {http.Request.Path} {http.Request.Headers["token"]} {id}");
        Lazy<Answer>? first;
        lock (_lock)
        {
            if (!_answers.TryGetValue(key, out first))
                _answers[key] = first = new(Act);
        }
        var answer = first.Value;
        http.Response.Headers.SetCookie = answer.Cookies;
        return answer.Text;

        Answer Act()
        {
            try
            {
                var text = act();
                Keep(key, text.Length);
                return new(text, http.Response.Headers.SetCookie);
            }
            catch
            {
                // The next attempt may succeed.
                lock (_lock)
                    _answers.Remove(key);
                throw;
            }
        }
    }

    private void Keep(string key, int letters)
    {
        var now = time.Seconds();
        lock (_lock)
        {
            _byAge.Enqueue((key, letters, now));
            _letters += letters;
            while (_byAge.TryPeek(out var oldest) && (_letters > MaxLetters || oldest.Time < now - KeptSeconds))
            {
                _byAge.Dequeue();
                _answers.Remove(oldest.Key);
                _letters -= oldest.Letters;
            }
        }
    }

    private readonly record struct Answer(string Text, StringValues Cookies);
}
