namespace Core.Defines;

/// <summary>
/// One row of a definition table: a kind of building, a skill, a map. Rows never change once they are loaded.
/// </summary>
public abstract class DefineBase
{
    [Column(0)]
    public int Id { get; set; }
    public string Key { get; set; } = "";

    /// <summary>
    /// The module that holds this row and the tables it refers to. Set before <see cref="FromData"/>.
    /// </summary>
    public IDefineModule? Module { get; set; }
    public IAttrProvider? AttrProvider { get; set; }

    /// <summary>Reads all marked columns. Throws a <see cref="FormatException"/> that names the invalid one.</summary>
    public virtual void FromData(object?[] data) => Columns.Fill(this, new(data), AttrProvider);

    public virtual object?[]? ToData() => null;

    protected T? GetDefine<T>(int id)
        where T : DefineBase => Module?.Get<T>(id);

    protected T? GetDefine<T>(string key)
        where T : DefineBase => Module?.Get<T>(key);

    protected IReadOnlyList<T> GetAllDefines<T>()
        where T : DefineBase => Module?.GetAll<T>() ?? [];

    protected bool HasDefine<T>(int id)
        where T : DefineBase => Module?.Has<T>(id) ?? false;

    protected bool HasDefine<T>(string key)
        where T : DefineBase => Module?.Has<T>(key) ?? false;
}

/// <summary>Row look-ups by type and id or key.</summary>
public interface IDefineModule
{
    T? Get<T>(int id)
        where T : DefineBase;
    T? Get<T>(string key)
        where T : DefineBase;
    IReadOnlyList<T> GetAll<T>()
        where T : DefineBase;
    bool Has<T>(int id)
        where T : DefineBase;
    bool Has<T>(string key)
        where T : DefineBase;
}

/// <summary>
/// The attribute catalogue. An attribute's index is its position in the table; its id and key are columns.
/// </summary>
public interface IAttrProvider
{
    /// <summary>-1 for an id or key that the catalogue does not hold.</summary>
    int AttrIndex(int id);
    int AttrIndex(string key);
    int AttrId(int index);
    int AttrLength();

    /// <summary>The indexes of the attributes whose defaults every new store starts with.</summary>
    IReadOnlyList<int> BattleIndexs();
    AttrInfo? GetAttr(int index);
}
