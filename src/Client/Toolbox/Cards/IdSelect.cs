namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>A wheel of choices that turns the bound one to the front.</summary>
public class IdSelect : NodeHelper
{
    private const float SlideFrom = -50,
        SlideTo = -200,
        SlideTime = 0.5f,
        TurnTime = 1;

    /// <summary>The details and the confirming button appear with the first choice, and the prompt goes.</summary>
    public SceneObject info = null!,
        alert = null!,
        button = null!;

    private bool _hasSlid;
    private Tween? _turn,
        _slide;

    public IdSelectItem? selectItem { get; private set; }

    /// <summary>The wheel's present turn in degrees.</summary>
    public float angle { get; private set; }

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string value)
    {
        if (SceneObject.GetFromChildren<IdSelectItem>().Find(item => item.key == value) is { } chosen)
            Set(chosen);
    }

    public void Set(IdSelectItem item)
    {
        selectItem?.SetChosen(false);
        selectItem = item;
        item.SetChosen(true);
        // Last among the children is on top.
        item.SceneObject.SetParent(SceneObject);
        alert.Active = false;
        button.Active = info.Active = true;

        if (!_hasSlid)
            Slide();
        _turn?.Stop();
        _turn = Tweens.Play(
            SceneObject,
            new()
            {
                From = angle,
                To = item.angle,
                Seconds = TurnTime,
                Step = Turn,
            }
        );
    }

    private void Slide()
    {
        _slide?.Stop();
        _slide = Tweens.Play(
            SceneObject,
            new()
            {
                From = SlideFrom,
                To = SlideTo,
                Seconds = SlideTime,
                Step = y => SceneObject.LocalPosition = new(0, y, 0),
                Ended = () => _hasSlid = true,
            }
        );
    }

    private void Turn(float degrees)
    {
        angle = degrees;
        SceneObject.Angles = new(0, 0, degrees);
    }
}

/// <summary>One choice of an <see cref="IdSelect"/>. Only its picture takes clicks, since the rectangles of a wheel overlap.</summary>
public class IdSelectItem : ButtonHelper
{
    private const float ChosenScale = 1.1f;

    public Image image = null!;
    public Colour color = Colour.White,
        selectColor = Colour.White;

    /// <summary>The turn of the wheel that brings it to the front.</summary>
    public int angle;
    public SceneObject title = null!,
        desc = null!;

    public void SetChosen(bool isChosen)
    {
        image.Colour = isChosen ? selectColor : color;
        SceneObject.LocalScale = new(isChosen ? ChosenScale : 1);
        title.Active = desc.Active = isChosen;
    }

    protected override void WhenCreated()
    {
        base.WhenCreated();
        image.TakesPointer = TakesPointer.WherePictureShows;
    }
}
