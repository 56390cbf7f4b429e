namespace Game.Scripts.Panel;

using System.Numerics;
using Game.Basics;
using Game.Elements;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>The plate of a unit. Plain troops have little more than their number, so most parts may be missing.</summary>
public class UnitPanel : SidePanel
{
    private const float HeadDepth = 0.12f;

    /// <summary>Canvas units a second.</summary>
    private const float DodgeSpeed = 400;

    public Text text = null!;

    /// <summary>The group around the number and the health bar.</summary>
    public SceneObject healthBody = null!;

    /// <summary>Canvas units that the number keeps from the middle of a building's plate.</summary>
    public Vector2 clearance = new(66, 36);
    public Image? health,
        icon;
    public PlateLabel? nameText,
        statusText;

    private bool _isFull = true;
    private Vector2? _fullPoint;
    private float _tagHeight;
    private float _dodge;

    public override string GetName() => "Elements-Unit";

    public override void Refresh(Camera camera)
    {
        if (element is null)
            return;
        if (_isFull)
            PlaceAbove(element.GetRealPosition(), element.GetHeight(), HeadDepth, camera);
        else
            PlaceOver(element.GetRealPosition(), camera);
    }

    /// <summary>Over the figure's head in the near view, in its place in the table view.</summary>
    public void SetFull(bool isFull)
    {
        _isFull = isFull;
        var tag = healthBody.Get<RectNode>()!;
        _fullPoint ??= tag.AnchoredPosition;
        tag.AnchoredPosition = isFull ? _fullPoint.Value : Vector2.Zero;
        _tagHeight = tag.AnchoredPosition.Y;
    }

    /// <summary>The building that the unit is leaving or nearing. Its plate would cover this one just when both numbers matter.</summary>
    public BuildElement? Neighbour { get; set; }

    /// <summary>Troops that pass a building do not cover its number.</summary>
    public void SendToBack() => SceneObject.Index = 0;

    public void SetName(string name) => nameText?.Set(Texts.Translate(name));

    public void SetIcon(string unitKey) => icon?.Sprite = Plates.Icon("Unit", unitKey);

    public void SetNum(int num) => text.SetNumber(num);

    public void ShowHealth(bool shown) => healthBody.Active = shown;

    public void SetHealth(int left, int all) => health?.FillAmount = all > 0 ? (float)left / all : 0;

    public void SetStatus(GameUnitStatus status)
    {
        var word = status switch
        {
            GameUnitStatus.Moving => "进攻",
            GameUnitStatus.Retreating => "返程",
            GameUnitStatus.Die => "死亡",
            _ => null,
        };
        if (word is not null)
            statusText?.Set(Texts.Translate(word));
    }

    /// <summary>Slides up or down out of the neighbour's plate, whichever way is shorter.</summary>
    protected override Vector3 Adjust(Vector3 place)
    {
        var wanted = 0f;
        if (Neighbour?.Panel is { } plate)
        {
            var apart = new Vector2(place.X, place.Y + _tagHeight) - plate.Middle;
            if (Math.Abs(apart.X) < clearance.X && Math.Abs(apart.Y) < clearance.Y)
                wanted = MathF.CopySign(clearance.Y, apart.Y) - apart.Y;
        }
        var step = DodgeSpeed * Stage.Clock.RealDelta;
        _dodge += Math.Clamp(wanted - _dodge, -step, step);
        return place with { Y = place.Y + _dodge };
    }
}
