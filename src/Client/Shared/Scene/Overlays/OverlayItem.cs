namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;
using Kiv.Elements;

/// <summary>
/// A panel on the overlay canvas that follows an element. <see cref="OverlayService"/> opens and moves it.
/// </summary>
public class OverlayItem : Component
{
    /// <summary>Reported with a click.</summary>
    public string key = "";
    public bool show;

    /// <summary>The texts that play on it.</summary>
    public readonly List<OverlayText> list = [];
    public Element? element;

    /// <summary>The pixel at which it was placed last.</summary>
    protected Vector3 point;

    public virtual void Refresh(Camera camera)
    {
        if (element is not null)
            PlaceOver(element.GetPosition(), camera);
    }

    public void Show()
    {
        show = true;
        SceneObject.Active = true;
    }

    public void Hide()
    {
        show = false;
        SceneObject.Active = false;
    }

    public virtual void Select() { }

    public virtual void Cancel() { }

    public virtual string GetName() => element?.GetName() ?? "";

    public bool CheckIn() => SystemInput.CheckInScreen(new(point.X, point.Y));

    public void Click() => OverlayService.single.OnClick(key, this);

    public void Refresh() => OverlayService.single.OnRefresh(this);

    /// <summary>Moves the item to the screen position of a world position.</summary>
    protected void PlaceOver(Vector3 position, Camera camera)
    {
        var seen = camera.ToScreen(position);
        // The projection of a point behind the camera is mirrored.
        var side = seen.Z < 0 ? -1 : 1;
        point = new(seen.X * side, seen.Y * side, 0);
        var local = Adjust(new(OverlayService.single.ToCanvas(new(point.X, point.Y)), 0));
        if (local != SceneObject.LocalPosition)
            SceneObject.LocalPosition = local;
    }

    /// <summary>Lets an item move aside from its place, in canvas units.</summary>
    protected virtual Vector3 Adjust(Vector3 place) => place;
}
