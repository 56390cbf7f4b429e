namespace Hexmarch;

/// <summary>What is known of a component class: found out once, so that no frame needs reflection.</summary>
internal sealed class ComponentClass
{
    public static ComponentClass Of(Type type) => throw new NotImplementedException();

    public Component Make() => throw new NotImplementedException();
    public Action<Component>? FindMethod(string name) => throw new NotImplementedException();
}
