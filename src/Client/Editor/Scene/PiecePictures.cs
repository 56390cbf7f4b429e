namespace Kiv;

using System.Numerics;
using Hexmarch;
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
        foreach (var renderer in set.FindAll<MeshRendererBase>())
            renderer.SceneObject.Layer = SceneObject.Layer;
        camera.Target ??= new(Size, Size);
        var picture = camera.Photograph();
        set.DestroyNow();
        return picture;
    }

    /// <summary>Blocks and walls have no model until they know their neighbours: they show a straight piece.</summary>
    private void Arrange(SceneObject template, SceneObject set)
    {
        var piece = template.Get<TerrainMesh>();
        if (piece is BuildBlock block)
        {
            var model = (block.road ? block.betweenCenter : block.center)!.Clone(set);
            model.LocalPosition = new Vector3(0, 0.2f, 0);
            model.LocalAngles = new(0, 60, 0);
            TerrainCategory.Apply(block.materialSet, block.category, model);
            return;
        }
        if (piece is not null)
            ground.Clone(set);
        var shown = ((piece as BuildWall)?.straight ?? template).Clone(set);
        if (piece is BuildItem { type: "Build" })
            shown.Add<CreateSkin>().SetIdentity(1);
    }
}

/// <summary>Shows the picture of the element whose id is its value.</summary>
public class PiecePictureHelper : PictureHelper
{
    public override BindDataType bindDataType => BindDataType.Int;

    public override void BindData(int value) => ShowPicture(Scenes.Find<PiecePictures>()?.GetPicture(value));
}
