namespace Game.Basics;

/// <summary>The form that a unit takes on each road type, such as a boat on a river.</summary>
public class RoadProp
{
    public readonly record struct RoadPropInfo(string key, int level, int strengthenId);

    private readonly OrderedDictionary<string, RoadPropInfo> _forms = [];

    /// <summary>Adds the form for a road type. Throws if the type already has one.</summary>
    public void Set(string t, string k, int l, int s) => _forms.Add(t, new(k, l, s));

    public string[] GetAllType() => [.. _forms.Keys];

    public RoadPropInfo Get(string t) => _forms[t];
}
