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

    /// <summary>What keeping an answer costs beside its text. Most are short.</summary>
    private const int AroundAnAnswer = 500;

    private readonly Lock _lock = new();
    private readonly Dictionary<string, Lazy<Answer>> _answers = [];
    private readonly LinkedList<Kept> _byAge = [];
    private readonly Dictionary<string, Holder> _holders = [];
    private long _letters;

    /// <summary>
    /// The first answer to this request, or else what <paramref name="act"/> answers now. Only a request with the same id
    /// waits for that: a password takes 70 ms.
    /// </summary>
    public string Get(HttpContext http, Func<string> act)
    {
        var id = http.Request.Headers[Api.RequestIdHeader].ToString();
        if (id.Length == 0 || HttpMethods.IsGet(http.Request.Method))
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
                Keep(new(key, $"{http.Connection.RemoteIpAddress}", text.Length + AroundAnAnswer, time.Seconds()));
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

    private void Keep(Kept latest)
    {
        lock (_lock)
        {
            if (!_holders.TryGetValue(latest.Address, out var holder))
                _holders[latest.Address] = holder = new();
            holder.ByAge.Enqueue(_byAge.AddLast(latest));
            holder.Letters += latest.Letters;
            _letters += latest.Letters;

            while (_byAge.First!.Value.Time < latest.Time - KeptSeconds)
                DropOldestOf(_byAge.First.Value.Address);
            // Otherwise one client could make the server forget what it has answered to all others.
            while (_letters > MaxLetters)
                DropOldestOf(_holders.MaxBy(entry => entry.Value.Letters).Key);
        }
    }

    private void DropOldestOf(string address)
    {
        var holder = _holders[address];
        var oldest = holder.ByAge.Dequeue();
        _byAge.Remove(oldest);
        _answers.Remove(oldest.Value.Key);
        holder.Letters -= oldest.Value.Letters;
        _letters -= oldest.Value.Letters;
        if (holder.ByAge.Count == 0)
            _holders.Remove(address);
    }

    private readonly record struct Answer(string Text, StringValues Cookies);

    private sealed record Kept(string Key, string Address, int Letters, long Time);

    /// <summary>An address with the answers that are kept for it.</summary>
    private sealed class Holder
    {
        public Queue<LinkedListNode<Kept>> ByAge { get; } = [];
        public long Letters { get; set; }
    }
}
