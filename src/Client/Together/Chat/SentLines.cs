namespace project.core.component;

/// <summary>
/// The player's own lines, until the centre has sent them back. A breaking line may swallow one without a word. The next one
/// of its channel waits for it, so all arrive, and in their order.
/// </summary>
/// <param name="publish">sends a line to a channel</param>
public sealed class SentLines(Action<string, string> publish)
{
    private readonly Dictionary<string, Channel> _channels = [];

    public void Send(string channel, string text)
    {
        var lines = In(channel);
        lines.Waiting.Enqueue(text);
        if (lines.Waiting.Count == 1)
            PublishNext(channel);
    }

    /// <summary>The centre has sent a line of this player, for the first time or as one that it keeps.</summary>
    public void OnOwnLine(string channel, string text)
    {
        var lines = In(channel);
        lines.Shown.Add(text);
        if (!lines.Waiting.TryPeek(out var next))
            return;
        // Among kept lines it must be told from older ones, and the player may have written the same before. Else it is the
        // one that was sent last, even if the centre has changed its text.
        var isKept = next == text && lines.Count(text) > lines.ShownBefore;
        if (isKept || !lines.IsInDoubt)
            Settle(channel);
    }

    /// <summary>The centre has dropped the line that was sent last. Empty when there is none.</summary>
    public string OnRefused(string channel)
    {
        var refused = In(channel).Waiting.TryPeek(out var text) ? text : "";
        Settle(channel);
        return refused;
    }

    /// <summary>The centre sends all lines of the channel, as after every reconnect.</summary>
    public void OnRestart(string channel)
    {
        var lines = In(channel);
        lines.Shown.Clear();
        lines.IsInDoubt = lines.Waiting.Count > 0;
    }

    /// <summary>They are all here. What was sent before and is not among them never arrived.</summary>
    public void Repeat()
    {
        foreach (var channel in _channels.Where(entry => entry.Value.IsInDoubt).Select(entry => entry.Key).ToList())
            PublishNext(channel);
    }

    public void Clear() => _channels.Clear();

    private Channel In(string name)
    {
        if (!_channels.TryGetValue(name, out var channel))
            _channels[name] = channel = new();
        return channel;
    }

    private void Settle(string channel)
    {
        In(channel).Waiting.TryDequeue(out _);
        PublishNext(channel);
    }

    private void PublishNext(string name)
    {
        var channel = In(name);
        channel.IsInDoubt = false;
        if (!channel.Waiting.TryPeek(out var text))
            return;
        channel.ShownBefore = channel.Count(text);
        publish(name, text);
    }

    private sealed class Channel
    {
        /// <summary>The first has been sent.</summary>
        public Queue<string> Waiting { get; } = [];
        public List<string> Shown { get; } = [];

        /// <summary>The connection has broken since the first was sent.</summary>
        public bool IsInDoubt { get; set; }

        /// <summary>How often the sent line already stood there.</summary>
        public int ShownBefore { get; set; }

        public int Count(string text) => Shown.Count(shown => shown == text);
    }
}
