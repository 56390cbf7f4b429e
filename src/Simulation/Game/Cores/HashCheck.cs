namespace Game;

/// <summary>
/// Desync detection: compares the clients' state hashes with the master's and names the peers that differ.
/// </summary>
public sealed class HashCheck
{
    public enum Verdict
    {
        Wait,
        Same,

        /// <summary>Some clients differ. The master and at least one other client agree, so the match can go on.</summary>
        Clients,

        /// <summary>All clients agree with each other, but not with the master.</summary>
        Master,

        /// <summary>Nobody can tell who is right.</summary>
        Everybody,
    }

    /// <summary>Hashes are kept for this many frames. A client that answers later is catching up.</summary>
    private const int KeptFrames = 300;

    private readonly Lock _lock = new();
    private readonly Dictionary<int, int> _masterHash = [];
    private readonly Dictionary<int, Dictionary<string, int>> _clientHash = [];

    public void SetMaster(int frame, int hash)
    {
        lock (_lock)
        {
            _masterHash[frame] = hash;
            _clientHash[frame] = [];
            foreach (var old in _masterHash.Keys.Where(key => key < frame - KeptFrames).ToArray())
                RemoveFrame(old);
        }
    }

    /// <summary>Records a client's hash. It is ignored if the master has no hash for that frame.</summary>
    public Verdict SetClient(
        string client,
        int frame,
        int hash,
        int expected,
        out List<(string Client, int Hash)> differing,
        out int masterHash
    )
    {
        differing = [];
        lock (_lock)
        {
            if (!_masterHash.TryGetValue(frame, out masterHash))
                return Verdict.Wait;
            var answers = _clientHash[frame];
            answers[client] = hash;
            if (answers.Count < expected)
                return Verdict.Wait;
            foreach (var (id, answer) in answers)
            {
                if (answer != masterHash)
                    differing.Add((id, answer));
            }

            RemoveFrame(frame);
        }
        if (differing.Count == 0)
            return Verdict.Same;
        if (differing.Count < expected)
            return Verdict.Clients;
        return expected > 1 && differing.TrueForAll(one => one.Hash == hash) ? Verdict.Master : Verdict.Everybody;
    }

    public void Leave(string client)
    {
        lock (_lock)
        {
            foreach (var answers in _clientHash.Values)
                answers.Remove(client);
        }
    }

    public void Clear()
    {
        lock (_lock)
        {
            _masterHash.Clear();
            _clientHash.Clear();
        }
    }

    private void RemoveFrame(int frame)
    {
        _masterHash.Remove(frame);
        _clientHash.Remove(frame);
    }
}
