namespace Kiv.ScriptVmExt.Adapt;

using System.Reflection;
using System.Runtime.CompilerServices;
using Hexmarch.Engine;

/// <summary>Carries an object of a script that derives from no component of ours. It may have Awake, Start and Update.</summary>
public sealed class SceneScriptAdapter : Component
{
    public object? Script { get; private set; }

    /// <summary>A component of this type, or the script's object of exactly this type.</summary>
    public static object? GetComponent(SceneObject target, Type type) =>
        type.IsAssignableTo(typeof(Component))
            ? target.Get(type)
            : target.GetAll<SceneScriptAdapter>().Find(adapter => adapter.Script?.GetType() == type)?.Script;

    /// <summary>The constructor of a script's class does not run: its Awake does.</summary>
    public static object AddComponent(SceneObject target, Type type)
    {
        if (type.IsAssignableTo(typeof(Component)))
            return target.Add(type);
        var adapter = target.Add<SceneScriptAdapter>();
        adapter.Script = RuntimeHelpers.GetUninitializedObject(type);
        adapter.Run("Awake");
        return adapter.Script;
    }

    public override string ToString() => Script?.ToString() ?? base.ToString()!;

    protected override void WhenStarted() => Run("Start");

    protected override void EachFrame() => Run("Update");

    private void Run(string step) =>
        Script?.GetType().GetMethod(step, [])?.Invoke(Script, BindingFlags.DoNotWrapExceptions, null, null, null);
}
