namespace Hexmarch.Flow;

using System.Globalization;
using System.Reflection;

/// <summary>
/// The words that graphs may use: nodes by class name, the graph's variables, and properties of values.
/// </summary>
public sealed class FlowWords
{
    private readonly List<(Type Owner, string Name, Func<FlowValue, FlowValue> Read)> _properties = [];

    public Dictionary<string, Type> Nodes { get; } = [];
    public Dictionary<string, Type> Variables { get; } = [];

    /// <summary>
    /// Where an input looks when nothing above gives a value of its own name: "Core" in the variable "myCore".
    /// </summary>
    public Dictionary<string, string> Usual { get; } = [];

    /// <summary>How settings of nodes are read, by the type of their field.</summary>
    public Dictionary<Type, Func<string, object>> Settings { get; } =
        new()
        {
            [typeof(int)] = text => int.Parse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture),
            [typeof(float)] = text => float.Parse(text, NumberStyles.Float, CultureInfo.InvariantCulture),
            [typeof(string)] = text => text,
        };

    /// <summary>Every node class of a namespace.</summary>
    public FlowWords KnowNodes(Assembly assembly, string folder)
    {
        foreach (var type in assembly.GetTypes())
        {
            if (type is { IsAbstract: false } && type.Namespace == folder && type.IsSubclassOf(typeof(FlowNode)))
                Nodes.Add(type.Name, type);
        }

        return this;
    }

    /// <summary>A value that is set before each run.</summary>
    public FlowWords KnowVariable<T>(string name)
    {
        Variables.Add(name, typeof(T));
        return this;
    }

    /// <summary><c>Build.troops</c>; empty where there is no building.</summary>
    public FlowWords Know<TOwner, T>(string name, Func<TOwner, T?> get)
        where TOwner : class
    {
        _properties.Add(
            (typeof(TOwner), name, owner => new FlowValue<T>(() => owner.Any is TOwner there ? get(there) : default))
        );
        return this;
    }

    public FlowValue? Property(FlowValue owner, string name) =>
        _properties.Find(property => property.Name == name && owner.CanBe(property.Owner)).Read?.Invoke(owner);

    public IEnumerable<string> PropertiesOf(FlowValue owner) =>
        _properties.Where(property => owner.CanBe(property.Owner)).Select(property => property.Name);
}
