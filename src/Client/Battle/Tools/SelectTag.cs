namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>A ring on the ground under the pointer that says whether something may be put or cast there.</summary>
public class SelectTag : Component
{
    /// <summary>The mark in the middle, and its materials.</summary>
    public MeshRendererBase mesh = null!;
    public Material? select,
        error;

    /// <summary>The disc of the range, and its colours.</summary>
    public SpriteRenderer renderer = null!;
    public Colour okColor = Colour.White,
        errorColor = Colour.White;
    public Vector3 offset;

    /// <summary>The width of one cell.</summary>
    public float radius = 1;

    public bool IsShow() => SceneObject.Active;

    public void Show() => SceneObject.Active = renderer.SceneObject.Active = true;

    public void Hide() => SceneObject.Active = false;

    public void Set(Vector3 position) => SceneObject.Position = position + offset;

    public void Show(Vector3 position)
    {
        Show();
        Set(position);
    }

    /// <param name="s">1 is one cell, 2 takes in its neighbours</param>
    public void SetSize(float s) => renderer.SceneObject.LocalScale = new(RangeMarker.WidthOf(s) * radius);

    public void ShowOk(Vector3 position) => ShowLook(isOk: true, position);

    public void ShowError(Vector3 position) => ShowLook(isOk: false, position);

    /// <summary>The mark alone, without the range.</summary>
    public void ShowErrorTag(Vector3 position)
    {
        SceneObject.Active = true;
        renderer.SceneObject.Active = false;
        ShowError(position);
    }

    protected virtual void ShowLook(bool isOk, Vector3 position)
    {
        // A sprite's picture is part of its material.
        var picture = (mesh as SpriteRenderer)?.Sprite;
        mesh.Materials = [isOk ? select : error];
        (mesh as SpriteRenderer)?.Sprite = picture;
        renderer.Colour = isOk ? okColor : errorColor;
        Set(position);
    }
}
