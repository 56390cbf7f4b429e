namespace Core.Defines;

/// <summary>What changed on one battle object, told to the view in one report.</summary>
public sealed class UpdateResult
{
    /// <summary>Changes of a thing's condition: they leave its attributes as they are.</summary>
    public static readonly IReadOnlySet<string> StateOnlyFields = new HashSet<string>
    {
        "health",
        "allHealth",
        "shieldHealth",
        "allShieldHealth",
        "groupHealth",
        "position",
        "positions",
        "direction",
        "plan",
        "planIndex",
        "speed",
        "moveStatus",
        "status",
        "showName",
        "view",
        "visible",
        "canVisible",
        "autoTarget",
        "dispatchTarget",
        "manualTarget",
        "machineTarget",
        "machineAutoType",
        "attackTarget",
        "unitList",
        "dispatchTime",
    };

    // Thousands of reports a frame tell of one field and nothing else.
    private Dictionary<string, object?>? _newFields;
    private List<string>? _extends;

    /// <summary>What each field held before its first change, in the order of those changes.</summary>
    public OrderedDictionary<string, object?> OldFields { get; } = [];

    /// <summary>New values, where an updater gives them along.</summary>
    public Dictionary<string, object?> NewFields => _newFields ??= [];

    /// <summary>Attributes must be computed anew. Stays set through <see cref="Clear"/>.</summary>
    public bool NeedRecalcAttr { get; set; }

    public void AddField(string key, object? oldValue)
    {
        OldFields.TryAdd(key, oldValue);
        NeedRecalcAttr |= !StateOnlyFields.Contains(key);
    }

    public void SaveField(string key, object? newValue) => NewFields[key] = newValue;

    /// <summary>Something beside the fields changed, such as "buffAbility" or "groupHealth".</summary>
    public void AddExtend(string key)
    {
        if (!IsChangeExtend(key))
            (_extends ??= []).Add(key);
        NeedRecalcAttr = true;
    }

    public bool HasField(string key) => OldFields.ContainsKey(key);

    public bool IsChangeField(string key) => OldFields.ContainsKey(key);

    public object? GetField(string key) => OldFields.GetValueOrDefault(key);

    public object? GetOldField(string key) => OldFields.GetValueOrDefault(key);

    public object? GetNewField(string key) => _newFields?.GetValueOrDefault(key);

    public IReadOnlyCollection<string> GetFields() => OldFields.Keys;

    public IReadOnlyList<string> GetExtends() => _extends ?? [];

    public bool IsChangeExtend(string key) => _extends?.Contains(key) ?? false;

    public void Clear()
    {
        OldFields.Clear();
        _newFields?.Clear();
        _extends?.Clear();
    }
}
