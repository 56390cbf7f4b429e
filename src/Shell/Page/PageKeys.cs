namespace Kiv;

using System.Reflection;

/// <summary>Declares a constant as the event key of a control: the name under which it raises the player's action.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class EventKeyAttribute : Attribute;

/// <summary>Declares a constant as a name in a page's state, at its root or in one of its rows.</summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class StateKeyAttribute : Attribute;

/// <summary>
/// Declares the keys of pages and components, so that the build finds a key in a template that no code knows.
/// </summary>
public static class PageKeys
{
    private const BindingFlags Constants =
        BindingFlags.Public | BindingFlags.NonPublic | BindingFlags.Static | BindingFlags.DeclaredOnly;

    /// <summary>Declares the class's constants that are marked as event keys and state keys.</summary>
    /// <param name="owner">a page, or a component and its key in the page's state</param>
    public static void Declare(Type owner, string key)
    {
        RefData.AddRef("dataKey", key, owner.Name);
        RefData.AddRef("refreshKey", key, owner.Name);
        DeclareConstants<EventKeyAttribute>(owner, "eventKey");
        DeclareConstants<StateKeyAttribute>(owner, key);
    }

    private static void DeclareConstants<TMark>(Type owner, string type)
        where TMark : Attribute
    {
        foreach (var constant in owner.GetFields(Constants).Where(field => field.IsDefined(typeof(TMark))))
            RefData.AddRef(type, (string?)constant.GetRawConstantValue(), constant.Name);
    }
}
