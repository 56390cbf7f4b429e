namespace Core.Defines;

/// <summary>The change report of one battle object, sent to the view.</summary>
public sealed class UpdateResult
{
    /// <summary>Fields whose changes do not require the attributes to be recomputed.</summary>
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

    // Allocated lazily: a frame makes thousands of reports, and most need neither.
    private Dictionary<string, object?>? _newFields;
    private List<string>? _extends;

    /// <summary>Each field's value before its first change, in the order of the changes.</summary>
    public OrderedDictionary<string, object?> OldFields { get; } = [];

    /// <summary>New values, if the sender saved them.</summary>
    public Dictionary<string, object?> NewFields => _newFields ??= [];

    /// <summary>The attributes must be recomputed. <see cref="Clear"/> does not reset this.</summary>
    public bool NeedRecalcAttr { get; set; }

    public void AddField(string key, object? oldValue)
    {
        OldFields.TryAdd(key, oldValue);
        NeedRecalcAttr |= !StateOnlyFields.Contains(key);
    }

    public void SaveField(string key, object? newValue) => NewFields[key] = newValue;

    /// <summary>Reports a change outside the fields, such as "buffAbility" or "groupHealth".</summary>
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
