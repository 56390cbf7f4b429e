namespace Kiv.ScriptVmExt.Adapt;

using System.Runtime.CompilerServices;
using Hexmarch.Engine;

/// <summary>The steps of a scene component that a script's class may have.</summary>
public interface SceneScript
{
    void Awake();
    void Start();
    void Update();
}

/// <summary>Carries an object of a script that derives from no component of ours.</summary>
public sealed class SceneScriptAdapter : Component
{
    private SceneScript? _steps;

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
        adapter._steps = Adaptor.Of<SceneScript>(adapter.Script);
        adapter._steps.Awake();
        return adapter.Script;
    }

    public override string ToString() => Script?.ToString() ?? base.ToString()!;

    protected override void WhenStarted() => _steps?.Start();

    protected override void EachFrame() => _steps?.Update();
}
