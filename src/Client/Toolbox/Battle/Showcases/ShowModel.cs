namespace Kiv;

using Hexmarch.Engine;

/// <summary>Shows one model at a time before a camera of its own. A model that was shown once is kept.</summary>
public class ShowModel : Component
{
    public SceneObject camera = null!;

    private readonly Dictionary<string, SceneObject?> modelMap = [];

    /// <summary>The model that was shown last.</summary>
    public SceneObject? last { get; private set; }

    public void Show() => camera.Active = SceneObject.Active = true;

    public void Hide() => camera.Active = SceneObject.Active = false;

    /// <param name="name">a template below "Skins"</param>
    public void SetModel(string name)
    {
        if (name.Length == 0)
            return;
        last?.Active = false;
        if (GetItem(name) is not { } model)
            return;
        model.Active = true;
        last = model;
    }

    public void SetModel(string name, string animation)
    {
        SetModel(name);
        PlayAnim(last, animation);
    }

    public SceneObject? GetItem(string name)
    {
        if (!modelMap.TryGetValue(name, out var model))
            modelMap[name] = model = ObjectService.single.MakeSkin(name, SceneObject);
        return model;
    }

    public static void PlayAnim(SceneObject? model, string animation) =>
        model?.Find<AnimationPlayer>()?.Play(animation);
}
