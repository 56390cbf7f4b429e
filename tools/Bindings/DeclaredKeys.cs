namespace Hexmarch.Bindings;

using System.Reflection;
using Kiv;

/// <summary>The keys that pages and components have declared in <see cref="RefData"/>.</summary>
public sealed class DeclaredKeys
{
    private const string Declares = "RegisterRefData";
    private const BindingFlags AnyMember =
        BindingFlags.Public
        | BindingFlags.NonPublic
        | BindingFlags.Instance
        | BindingFlags.Static
        | BindingFlags.DeclaredOnly;

    public HashSet<string> EventKeys { get; } = [];
    public HashSet<string> RefreshKeys { get; } = [];

    /// <summary>Every name on the way to a declared value. A template does not say in which object a key is read.</summary>
    public HashSet<string> DataNames { get; } = [];

    /// <summary>Lets every class of the game that has a method <c>RegisterRefData</c> declare its keys.</summary>
    public static DeclaredKeys OfAllPages()
    {
        foreach (
            var type in new[] { typeof(BasePage), typeof(OverlayItem) }.SelectMany(known => known.Assembly.GetTypes())
        )
        {
            if (type.GetMethod(Declares, AnyMember, []) is not { } method || (type.IsAbstract && !method.IsStatic))
                continue;
            var declaring = method.IsStatic ? null : Activator.CreateInstance(type, nonPublic: true);
            method.Invoke(declaring, BindingFlags.DoNotWrapExceptions, null, null, null);
        }

        var keys = new DeclaredKeys();
        foreach (var type in RefData.Types)
        {
            foreach (var entry in RefData.GetRefList(type))
                keys.Add(type, entry);
        }
        return keys;
    }

    /// <param name="entry">"key-label"; a key may hold a dash too, so it may end at each of them</param>
    public void Add(string type, string entry)
    {
        for (var dash = entry.IndexOf('-'); dash >= 0; dash = entry.IndexOf('-', dash + 1))
        {
            var key = entry[..dash];
            if (type == "eventKey")
                EventKeys.Add(key);
            else if (type == "refreshKey")
                RefreshKeys.Add(key);
            else if (type != "iconKey")
                DataNames.UnionWith(key.Split('.'));
        }
    }
}
