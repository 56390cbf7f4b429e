/*
 * Keeps the master relation in two dictionaries, one from object to master and one from master to
 * its objects. Register fills both together, so they agree as long as nothing else changes them.
 */
namespace Kiv;

/// <summary>Remembers which object belongs to which master.</summary>
public sealed class RelationService : GameService
{
    private readonly Dictionary<string, string> _masters = [];
    private readonly Dictionary<string, List<string>> _subordinates = [];

    public static RelationService single { get; private set; } = new();

    public void OnInit()
    {
        _masters.Clear();
        _subordinates.Clear();
    }

    public void OnUpdate() { }

    public void OnDestroy() => single = new();

    /// <summary>An object stays with its first master.</summary>
    public void Register(string masterId, string id)
    {
        // A second registration leaves both dictionaries untouched.
        if (!_masters.TryAdd(id, masterId))
            return;
        _subordinates.TryAdd(masterId, []);
        _subordinates[masterId].Add(id);
    }

    public string? LoadMaster(string id) => _masters.GetValueOrDefault(id);

    /// <summary>
    /// This is the stored list itself, so changes by the caller alter the relation. It is null for
    /// a master without objects.
    /// </summary>
    public List<string>? LoadSub(string masterId) => _subordinates.GetValueOrDefault(masterId);
}
