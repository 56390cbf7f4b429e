namespace Core;

/// <summary>A unit of rules and state inside a core.</summary>
public interface IModule
{
    /// <summary>Unique within a core: a second module with the same key is silently ignored.</summary>
    string Key { get; }

    /// <summary>Among modules that are ready at the same time, the lower priority starts first.</summary>
    int Priority { get; }

    Core Core { get; set; }

    /// <summary>The core that it is registered in. Others may share it meanwhile.</summary>
    Core? Owner { get; set; }

    void OnRegister();
    void OnInit();

    /// <summary>
    /// Called every engine frame with its length in seconds. Rules do not belong here: they run in match frames.
    /// </summary>
    void OnUpdate(float deltaTime);
    void OnDestroy();
}

public abstract class ModuleBase : IModule
{
    public virtual string Key => GetType().Name;
    public virtual int Priority => 0;

    /// <summary>The core the module works for, set when it is registered there or shared with it.</summary>
    public Core Core { get; set; } = null!;

    public Core? Owner { get; set; }

    public virtual void OnRegister() { }

    public virtual void OnInit() { }

    public virtual void OnUpdate(float deltaTime) { }

    public virtual void OnDestroy() { }
}

/// <summary>This module needs another one, which is created if it is missing and started first.</summary>
[AttributeUsage(AttributeTargets.Class, AllowMultiple = true)]
public sealed class DependsOnAttribute : Attribute
{
    public DependsOnAttribute(Type moduleType)
    {
        ArgumentNullException.ThrowIfNull(moduleType);
        if (!typeof(IModule).IsAssignableFrom(moduleType))
            throw new ArgumentException($"Type {moduleType.Name} must implement IModule", nameof(moduleType));
        ModuleType = moduleType;
    }

    public Type ModuleType { get; }
}

/// <summary>
/// Marks a field that is filled with another module before this one starts. It also counts as a dependency, so it needs
/// no <see cref="DependsOnAttribute"/>.
/// </summary>
[AttributeUsage(AttributeTargets.Field)]
public sealed class InjectAttribute : Attribute
{
    public bool Optional { get; set; }
}
