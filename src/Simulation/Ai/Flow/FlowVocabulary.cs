namespace Hexmarch.Flow;

using System.Globalization;
using System.Reflection;

/// <summary>The names that graphs may use: nodes by class name, variables, and properties of values.</summary>
public sealed class FlowVocabulary
{
    private readonly List<(Type Owner, string Name, Func<FlowValue, FlowValue> Read)> _properties = [];

    public Dictionary<string, Type> Nodes { get; } = [];
    public Dictionary<string, Type> Variables { get; } = [];

    /// <summary>
    /// The fallback source of an input that no step above provides, such as the variable "myCore" for "Core".
    /// </summary>
    public Dictionary<string, string> Defaults { get; } = [];

    /// <summary>The parsers of node settings, by field type.</summary>
    public Dictionary<Type, Func<string, object>> Settings { get; } =
        new()
        {
            [typeof(int)] = text => int.Parse(text, NumberStyles.AllowLeadingSign, CultureInfo.InvariantCulture),
            [typeof(float)] = text => float.Parse(text, NumberStyles.Float, CultureInfo.InvariantCulture),
            [typeof(string)] = text => text,
        };

    /// <summary>Adds every node class of a namespace.</summary>
    public FlowVocabulary AddNodes(Assembly assembly, string nodeNamespace)
    {
        foreach (var type in assembly.GetTypes())
        {
            if (type is { IsAbstract: false } && type.Namespace == nodeNamespace && type.IsSubclassOf(typeof(FlowNode)))
                Nodes.Add(type.Name, type);
        }

        return this;
    }

    /// <summary>Adds a variable that is set before each run.</summary>
    public FlowVocabulary AddVariable<T>(string name)
    {
        Variables.Add(name, typeof(T));
        return this;
    }

    /// <summary>Adds a property such as <c>Build.troops</c>. It reads as the default if its owner is null.</summary>
    public FlowVocabulary AddProperty<TOwner, T>(string name, Func<TOwner, T?> get)
        where TOwner : class
    {
        _properties.Add(
            (
                typeof(TOwner),
                name,
                owner => new FlowValue<T>(() => owner.Any is TOwner instance ? get(instance) : default)
            )
        );
        return this;
    }

    public FlowValue? Property(FlowValue owner, string name) =>
        _properties.Find(property => property.Name == name && owner.CanBe(property.Owner)).Read?.Invoke(owner);

    public IEnumerable<string> PropertiesOf(FlowValue owner) =>
        _properties.Where(property => owner.CanBe(property.Owner)).Select(property => property.Name);
}
