namespace Game.Basics;

/// <summary>What a troop group looks like on each kind of road: on a river it goes by boat.</summary>
public class RoadProp
{
    public readonly record struct RoadPropInfo(string key, int level, int strengthenId);

    private readonly OrderedDictionary<string, RoadPropInfo> _looks = [];

    /// <summary>Each kind of road once.</summary>
    public void Set(string t, string k, int l, int s) => _looks.Add(t, new(k, l, s));

    public string[] GetAllType() => [.. _looks.Keys];

    public RoadPropInfo Get(string t) => _looks[t];
}
