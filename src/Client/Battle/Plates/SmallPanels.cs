namespace Game.Scripts.Panel;

using System.Numerics;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>A plate with a name, which the table view hides.</summary>
public abstract class NamedPanel : OverlayItem
{
    public PlateLabel nameText = null!;

    public void SetName(string name) => nameText.Set(name.Length > 0 ? Texts.Translate(name) : "");

    public void FullShow() => Show();

    public void SimpleShow() => Hide();

    public override void Refresh(Camera camera)
    {
        if (element is not null)
            PlaceOver(element.GetRealPosition(), camera);
    }
}

/// <summary>An area's name, and a ring that fills until it next opens or closes.</summary>
public class AreaPanel : NamedPanel
{
    public SceneObject timeBody = null!;
    public Image timeImage = null!;

    private GameTimer _time;

    public override string GetName() => "Elements-Area";

    public void ShowTime(bool shown) => timeBody.Active = shown;

    public void SetTime(long start, long length) => _time.Start(start, length, timeImage);

    protected override void EachFrame() => _time.Step(timeImage);
}

/// <summary>An item's name, and how many troops it takes to clear it.</summary>
public class ItemPanel : NamedPanel
{
    /// <summary>From a greater height, in world units, the name would be larger than what it names, and cover the neighbours.</summary>
    private const float HighestName = 28;

    public SceneObject numBody = null!;
    public Text num = null!;

    public override string GetName() => "Elements-Item";

    public override void Refresh(Camera camera)
    {
        nameText.SceneObject.Active = nameText.text.Content.Length > 0 && camera.SceneObject.Position.Y < HighestName;
        base.Refresh(camera);
    }

    public void SetNum(int n)
    {
        num.SetNumber(n);
        numBody.Active = n > 0;
    }

    /// <summary>Slides down from the numbers of buildings, which matter more.</summary>
    protected override Vector3 Adjust(Vector3 place)
    {
        var middle = MathTools.ToUIVector2(place);
        var tag = numBody.Get<RectNode>()!;
        var top = nameText.IsShown ? nameText.Rect : tag;
        var home = PlateBounds.Around(middle + top.AnchoredPosition, top.Size, headroom: 0);
        if (numBody.Active)
            home = home with { Min = home.Min with { Y = middle.Y + tag.AnchoredPosition.Y - tag.Height / 2 } };
        var bounds = home;
        foreach (var item in OverlayService.single.overlayItemList)
        {
            if (item is BuildPanel plate && plate.Bounds.Overlaps(bounds))
                bounds = bounds.Beyond(plate.Bounds, -Vector2.UnitY);
        }
        return place + new Vector3(bounds.Min - home.Min, 0);
    }
}

/// <summary>What the map editor has set for a placed thing.</summary>
public class CreatePanel : NamedPanel
{
    public SceneObject numBody = null!,
        notControl = null!;
    public Text num = null!;
    public Image team = null!;

    public override string GetName() => "Elements-Create";

    public void SetNotControl(bool shown) => notControl.Active = shown;

    public void SetNum(int n)
    {
        num.SetNumber(n);
        numBody.Active = n >= 0;
    }

    public void SetGroup(int group)
    {
        team.SceneObject.Active = group > 0;
        team.Colour = ColorTools.Get("Team", ((Group)Global.GetGroup(group)).ToString());
    }
}

/// <summary>A text over a place of the map.</summary>
public class MessagePanel : OverlayItem
{
    /// <summary>The part that is hidden from far away.</summary>
    public SceneObject info = null!;
    public PlateLabel text = null!;

    /// <summary>The farthest display level that shows <see cref="info"/>.</summary>
    public int changeLevel = 1;

    public void Set(string message) => text.Set(message);

    public void SetLevel(int level) => info.Active = level <= changeLevel;
}
