namespace Kiv.MapData;

/// <summary>
/// The definition of one data type. The server names fields by number, and numbers them differently in its two
/// channels: the feed of nodes ("chess") and the cooperation client's notices. Declare everything before the first use.
/// </summary>
public sealed partial class FieldsDefine(DataType dataType, string dataKey)
{
    /// <summary>All definitions by type code. The game fills it.</summary>
    public static readonly Dictionary<byte, FieldsDefine> FDMap = [];

    private string _propType = "";

    /// <summary>The group that holds every object's cell. The game sets it.</summary>
    public static string PositionProp { get; set; } = "";

    public DataType DataType => dataType;
    public string DataKey => dataKey;
    public bool IsPosition { get; private set; }
    public bool IsChess { get; private set; }
    public bool IsManage { get; private set; }

    public Dictionary<string, FieldDefine> Map { get; } = [];
    public List<string> ChessProp { get; } = [];
    public List<string> NoticeProp { get; } = [];
    public List<string> ChessExtend { get; } = [];
    public List<string> NoticeExtend { get; } = [];

    // The shared fields that the type carries.
    public List<string> ChessOther { get; } = [];
    public List<string> NoticeOther { get; } = [];

    public List<BeDependDefine> BeDepends { get; } = [];
    public Dictionary<string, int> BeDependMap { get; } = [];

    /// <summary>Other types' references to this one, by the field here.</summary>
    public Dictionary<string, DependDefine> DependMap { get; } = [];

    public FieldsDefine SetPosition(bool isPosition)
    {
        IsPosition = isPosition;
        return this;
    }

    public FieldsDefine SetChess(bool isChess)
    {
        IsChess = isChess;
        return this;
    }

    public FieldsDefine SetManage(bool isManage)
    {
        IsManage = isManage;
        return this;
    }

    /// <summary>What the declarer declares belongs to the group of that type.</summary>
    public FieldsDefine Bind(string propType, DefineFieldInf declarer)
    {
        _propType = propType;
        declarer.DefineField(this);
        return this;
    }

    public FieldsDefine BindChess(params string[] names) =>
        Append(ChessProp, names, (field, index) => field.ChessIndex = index);

    public FieldsDefine BindNotice(params string[] names) =>
        Append(NoticeProp, names, (field, index) => field.NoticeIndex = index);

    public FieldsDefine BindChessExtend(params string[] names) => Append(ChessExtend, names, null);

    public FieldsDefine BindNoticeExtend(params string[] names) => Append(NoticeExtend, names, null);

    public FieldsDefine BindChessOther(params string[] names)
    {
        ChessOther.AddRange(names);
        return this;
    }

    public FieldsDefine BindNoticeOther(params string[] names)
    {
        NoticeOther.AddRange(names);
        return this;
    }

    /// <summary>Declares a reference from a field of this type. A field keeps its first one.</summary>
    public FieldsDefine BindBeDepend(string beDepend, DataType dependType, string depend, bool isChess)
    {
        if (BeDependMap.TryAdd(beDepend, BeDepends.Count))
            BeDepends.Add(new(BeDepends.Count, beDepend, DataType, depend, dependType, isChess));
        return this;
    }

    /// <summary>Numbers the shared fields after the type's own.</summary>
    public FieldsDefine Finish()
    {
        DefineBase.FDM.Finish(this);
        return this;
    }

    /// <summary>Resolves the references, once all types are declared.</summary>
    public FieldsDefine Init(IReadOnlyDictionary<byte, FieldsDefine> registry)
    {
        foreach (var reference in BeDepends)
        {
            reference.BeDependIsPosition = IsPosition;
            if (registry.TryGetValue(reference.DependType.Value, out var referenced))
                reference.DependIsPosition = referenced.IsPosition;
        }
        foreach (var other in registry.Values)
        {
            foreach (var reference in other.BeDepends.Where(reference => reference.DependType.Equals(DataType)))
                DependMap[reference.Depend] = new(reference, other.IsPosition);
        }
        return this;
    }

    private FieldsDefine Append(List<string> channel, string[] names, Action<FieldDefine, byte>? number)
    {
        foreach (var name in names)
        {
            Map.TryAdd(name, new(name, _propType));
            number?.Invoke(Map[name], checked((byte)channel.Count));
            channel.Add(name);
        }
        return this;
    }
}
