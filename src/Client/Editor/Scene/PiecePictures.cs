namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>Photographs the real pieces of the board for the palettes, each once, before a camera of its own.</summary>
public class PiecePictures : Component
{
    private const int Size = 256;

    /// <summary>Sees only this object's layer.</summary>
    public Camera camera = null!;

    /// <summary>What buildings and decorations stand on.</summary>
    public SceneObject ground = null!;

    private readonly Dictionary<int, Picture?> _pictures = [];

    public Picture? GetPicture(int elementId)
    {
        if (!_pictures.TryGetValue(elementId, out var picture))
            _pictures[elementId] = picture = Photograph(EditorElements.Present?.GetElement(elementId, ""));
        return picture;
    }

    protected override void WhenDestroyed()
    {
        foreach (var picture in _pictures.Values)
            picture?.Release();
    }

    private Picture? Photograph(SceneObject? template)
    {
        if (template is null)
            return null;
        var set = new SceneObject("set", SceneObject);
        Arrange(template, set);
        // The halo below a building and the like stay on their layer, out of the picture.
        foreach (var renderer in set.FindAll<MeshRenderer>())
            renderer.SceneObject.Layer = SceneObject.Layer;
        camera.Target ??= new(Size, Size);
        var picture = camera.Photograph();
        set.DestroyNow();
        return picture;
    }

    /// <summary>Blocks and walls have no model until they know their neighbours: they show a straight piece.</summary>
    private void Arrange(SceneObject template, SceneObject set)
    {
        switch (template.Get<TerrainMesh>())
        {
            case BuildBlock block:
                var model = (block.road ? block.betweenCenter : block.center)!.Clone(set);
                model.LocalPosition = new(0, 0.4f, 0);
                model.LocalAngles = new(0, 60, 0);
                model.LocalScale = new(1, 0.5f, 1);
                TerrainCategory.Apply(block.materialSet, block.category, model);
                return;
            case var piece:
                var shown = ((piece as BuildWall)?.straight ?? template).Clone(set);
                if (piece is BuildItem { type: "Build" })
                    shown.Add<CreateSkin>().SetIdentity(1);
                var height = Fit(shown);
                ground.Clone(set).LocalScale = new(1, 0.25f, 1);
                set.LocalPosition = new(0, Math.Max(0, 0.3f - height / 2), 0);
                return;
        }
    }

    /// <summary>Makes a tower smaller and a bush larger, so that both fill their picture. Answers the new height.</summary>
    private static float Fit(SceneObject model)
    {
        const float Radius = 0.46f,
            Height = 0.85f,
            LargestScale = 2.2f;
        var points = model
            .FindAll<MeshRenderer>()
            .Where(part => part is { SceneObject.Active: true, Mesh: not null })
            .SelectMany(part => part.Mesh!.Positions.Select(point => part.SceneObject.ToWorld(point) - model.Position))
            .DefaultIfEmpty(Vector3.One)
            .ToList();
        var reach = points.Max(point => new Vector2(point.X, point.Z).Length());
        var top = points.Max(point => point.Y);
        var scale = Math.Min(LargestScale, Math.Min(Radius / reach, Height / Math.Max(top, 0.01f)));
        model.LocalScale = new(scale);
        return top * scale;
    }
}

/// <summary>Shows the picture of the element whose id is its value.</summary>
public class PiecePictureHelper : PictureHelper
{
    public override BindDataType bindDataType => BindDataType.Int;

    public override void BindData(int value) => ShowPicture(Scenes.Find<PiecePictures>()?.GetPicture(value));
}
