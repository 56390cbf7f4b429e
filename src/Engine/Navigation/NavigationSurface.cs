namespace Hexmarch.Engine;

/// <summary>The walker that a terrain's navigation mesh is made for, and the models of a scene that has no terrain.</summary>
public class NavigationSurface : Component
{
    public float radius = 0.15f;
    public float height = 0.6f;
    public float climb = 0.2f;
    public float slope = 45;

    public NavigationSettings Settings =>
        new()
        {
            Radius = radius,
            Height = height,
            Climb = climb,
            Slope = slope,
        };

    /// <summary>Every model that is shown, except those that walk.</summary>
    public static List<NavigationSource> Collect() =>
        [
            .. from model in Scenes.FindAll<MeshRenderer>()
            where model.SceneObject.FindAbove<CrowdAgent>() is null
            select new NavigationSource(model.Mesh, model.SceneObject.Matrix, 0),
        ];
}
