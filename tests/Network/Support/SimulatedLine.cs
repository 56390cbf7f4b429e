namespace Hexmarch.Tests;

/// <summary>Carries the links of one kind between a player and the servers: in order, but late, or not at all.</summary>
internal sealed class SimulatedLine(SimulatedServer server, SimulatedTime time, Random random)
{
    private readonly List<SimulatedLink> _links = [];
    private DateTimeOffset _lastArrival,
        _cutUntil,
        _silentUntil,
        _slowUntil;

    public SimulatedServer Server => server;
    public bool IsCut => Now < _cutUntil;
    private bool IsSilent => Now < _silentUntil;
    private DateTimeOffset Now => time.GetUtcNow();

    /// <summary>Ends the links, and refuses new ones for so many seconds.</summary>
    public void Cut(double seconds)
    {
        _cutUntil = Now.AddSeconds(seconds);
        _links.ForEach(link => link.Break());
        _links.Clear();
    }

    /// <summary>Loses everything, and neither side is told. What is lost never comes, so the links are over in the end.</summary>
    public void Silence(double seconds)
    {
        _silentUntil = Now.AddSeconds(seconds);
        After(seconds, () => Cut(0));
    }

    /// <summary>Carries nothing, and then everything at once.</summary>
    public void Stall(double seconds) => Delay(Now.AddSeconds(seconds));

    /// <summary>Everything takes a second longer.</summary>
    public void Slow(double seconds) => _slowUntil = Now.AddSeconds(seconds);

    public void Add(SimulatedLink link) => _links.Add(link);

    public void After(double seconds, Action work) => time.At(TimeSpan.FromSeconds(seconds), work);

    public void Carry(Action arrive)
    {
        if (IsSilent)
            return;
        Delay(Now.AddMilliseconds(random.Next(5, 40)).AddSeconds(Now < _slowUntil ? 1 : 0));
        time.At(_lastArrival - Now, Arrive);

        void Arrive()
        {
            if (!IsSilent)
                arrive();
        }
    }

    /// <summary>Nothing overtakes what was sent before.</summary>
    private void Delay(DateTimeOffset arrival) => _lastArrival = arrival > _lastArrival ? arrival : _lastArrival;
}
