namespace Framework.Scripts.MapData;

/// <summary>Values by number; a number that holds nothing gives the default.</summary>
public sealed class ObjMap<T>
{
    private readonly Dictionary<int, T?> _map = [];

    public T? this[int i]
    {
        get => Get(i);
        set => Set(i, value);
    }

    public T? Get(int i) => _map.GetValueOrDefault(i);

    public void Set(int i, T? t) => _map[i] = t;
}
