namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The copy of a piece that follows the pointer while it is being placed. The scene says where it may stand; elsewhere
/// it is tinted.
/// </summary>
public class DragElement : Component
{
    /// <summary>Added to half of the preview's own colours.</summary>
    public Colour errorColor = new(0.55f, 0, 0, 0.5f);

    private bool show,
        error;
    private BuildItem? item;

    /// <summary>The preview.</summary>
    public SceneObject? element { get; private set; }

    /// <summary>The cell of the last valid placement.</summary>
    public Vector2Int point { get; private set; }

    public void Show(SceneObject template, bool resetPoint)
    {
        element?.Destroy();
        var preview = ModelTools.Create(template, SceneObject);
        ModelTools.InitTrasform(preview);
        Set(preview);
        item?.Init();
        if (resetPoint)
            point = default;
        SceneObject.Active = true;
    }

    /// <summary>Takes an existing object as the preview.</summary>
    public void Set(SceneObject preview)
    {
        element = preview;
        item = preview.Get<BuildItem>();
        show = true;
        error = false;
    }

    public void Hide()
    {
        element?.Destroy();
        element = null;
        item = null;
        show = error = false;
        SceneObject.Active = false;
    }

    public bool IsShow() => show;

    public bool IsOk() => !error;

    /// <summary>An invalid preview is not snapped to a cell, so every cell counts as a change.</summary>
    public bool IsChange(Vector2Int cell) => error || cell != point;

    public void Set(Vector2Int cell) => point = cell;

    public void Set(HexDirectionRow direction) => item?.SetDirection(direction);

    public void Set(int angle) => item?.ChangeAngle(angle);

    /// <summary>The yaw in whole degrees.</summary>
    public int Get() => (int)(item?.GetAngle() ?? 0);

    public void SetAngle(float angle) => item?.SetAngle(angle);

    public void MoveOk(Vector3 position)
    {
        if (!show)
            return;
        SceneObject.Position = position;
        SetOkColor();
    }

    public void MoveError(Vector3 position)
    {
        if (!show)
            return;
        SceneObject.Position = position;
        SetErrorColor();
    }

    private void SetOkColor()
    {
        GameCenter.single.PlayEFF(SoundType.Cast);
        if (!error)
            return;
        error = false;
        ChangeColor(ReduceColor);
    }

    private void SetErrorColor()
    {
        if (error)
            return;
        error = true;
        ChangeColor(AddColor);
        GameCenter.single.PlayEFF(SoundType.Hit);
    }

    private void ChangeColor(Func<Vector4, Vector4, Vector4> mix)
    {
        foreach (var renderer in element!.FindAll<MeshRenderer>())
        {
            var mixed = mix(Channels(renderer.Material.Colour), Channels(errorColor));
            renderer.Material.Colour = new(mixed.X, mixed.Y, mixed.Z, mixed.W);
        }
    }

    private static Vector4 Channels(Colour colour) => new(colour.R, colour.G, colour.B, colour.A);

    private static Vector4 AddColor(Vector4 old, Vector4 tint) => tint + old * 0.5f;

    private static Vector4 ReduceColor(Vector4 tinted, Vector4 tint) => (tinted - tint) * 2;
}
