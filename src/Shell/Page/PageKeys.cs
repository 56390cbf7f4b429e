namespace Kiv;

using System.Reflection;

/// <summary>Declares a constant as the event key of a control: the name under which it raises the player's action.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class EventKeyAttribute : Attribute;

/// <summary>Declares a constant as a name in a page's state, at its root or in one of its rows.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class StateKeyAttribute : Attribute;

/// <summary>Two classes would handle one event key, and the later one would get the controls of both.</summary>
public sealed class EventKeyException(string message) : Exception(message);

/// <summary>
/// Declares the keys of pages and components, so that the build finds a key in a template that no code knows.
/// </summary>
public static class PageKeys
{
    private const BindingFlags Constants =
        BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Static | BindingFlags.DeclaredOnly;

    private static readonly Dictionary<string, (Type Owner, bool IsGlobal)> _eventKeys = [];

    /// <summary>Declares the class's constants that are marked as event keys and state keys.</summary>
    /// <param name="owner">a page, or a component and its key in the page's state</param>
    /// <param name="isGlobal">the component stays for the whole run, so nobody else may handle its event keys</param>
    public static void Declare(Type owner, string key, bool isGlobal = false)
    {
        foreach (var eventKey in ConstantsOf<EventKeyAttribute>(owner))
            Take((string)eventKey.GetRawConstantValue()!, owner.DeclaringType ?? owner, isGlobal);
        RefData.AddRef("dataKey", key, owner.Name);
        RefData.AddRef("refreshKey", key, owner.Name);
        DeclareConstants<EventKeyAttribute>(owner, "eventKey");
        DeclareConstants<StateKeyAttribute>(owner, key);
    }

    /// <summary>Declares the constants of all parts that a page or a component is made of.</summary>
    public static void DeclareParts<TPart>(string key)
    {
        foreach (var type in typeof(TPart).Assembly.GetTypes())
        {
            if (type.IsAssignableTo(typeof(TPart)))
                Declare(type, key);
        }
    }

    private static void DeclareConstants<TMark>(Type owner, string type)
        where TMark : Attribute
    {
        foreach (var constant in ConstantsOf<TMark>(owner))
            RefData.AddRef(type, (string?)constant.GetRawConstantValue(), constant.Name);
    }

    private static IEnumerable<FieldInfo> ConstantsOf<TMark>(Type owner)
        where TMark : Attribute => owner.GetFields(Constants).Where(field => field.IsDefined(typeof(TMark)));

    private static void Take(string eventKey, Type owner, bool isGlobal)
    {
        _eventKeys.TryAdd(eventKey, (owner, isGlobal));
        var first = _eventKeys[eventKey];
        if (first.Owner != owner && (first.IsGlobal || isGlobal))
        {
            var global = isGlobal ? owner : first.Owner;
            var other = isGlobal ? first.Owner : owner;
            throw new EventKeyException(
                $"{other.Name} declares the event key \"{eventKey}\", but {global.Name} handles it for the whole run: choose another name"
            );
        }
    }
}
