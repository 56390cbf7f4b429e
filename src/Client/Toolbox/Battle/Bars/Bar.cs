namespace Game.Scripts.Bar;

using System.Numerics;
using Game.Scripts.Panel;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>A small part for the templates of plates and screens, which can be shown and hidden.</summary>
public abstract class Bar : Component
{
    public bool show => SceneObject.Active;

    public void Show() => SceneObject.Active = true;

    public void Hide() => SceneObject.Active = false;
}

/// <summary>A bar that can be selected.</summary>
public abstract class SelectableBar : Bar
{
    public Image selectBg = null!;
    public Colour selectColor = Colour.White,
        unSelectColor = Colour.Clear;

    public void Select() => selectBg.Colour = selectColor;

    public void Cancel() => selectBg.Colour = unSelectColor;
}

/// <summary>A player's line.</summary>
public class PlayerBar : SelectableBar
{
    public SceneObject robotIcon = null!;

    public void Init() => Cancel();

    public void SetRobot(bool isRobot) => robotIcon.Active = isRobot;
}

/// <summary>An icon with a level.</summary>
public class IconBar : Bar
{
    public Image icon = null!;
    public Text level = null!;

    public void SetLevel(int l) => level.SetNumber(l == 0 ? 1 : l);

    public void ShowSprite(Texture? sprite)
    {
        icon.SceneObject.Active = sprite is not null;
        icon.Sprite = sprite;
    }
}

/// <summary>An arrow that points at something beside the screen, with a number or an icon.</summary>
public class TrackBar : Bar
{
    public SceneObject arrow = null!;
    public Image image = null!;
    public Text text = null!;
    public NodeHelper icon = null!;

    public void SetColor(Colour colour) => image.Colour = colour;

    public void SetUp(Vector3 up) => arrow.Angles = new(0, 0, MathF.Atan2(-up.X, up.Y) * Vectors.ToDegrees);

    public void SetNum(int number)
    {
        text.SetNumber(number);
        ShowIcon(false);
    }

    public void SetIcon(string key)
    {
        icon.SetData(key);
        ShowIcon(true);
    }

    private void ShowIcon(bool shown)
    {
        icon.SceneObject.Active = shown;
        text.SceneObject.Active = !shown;
    }
}

/// <summary>A skill's icon that pops up.</summary>
public class SkillBar : Bar, AnimationHelper.Notice
{
    public NodeHelper icon = null!;
    public AnimationHelper anim = null!;

    private bool auto;

    /// <summary>The icon goes when its animation ends.</summary>
    public void Set(string key) => PopUp(key, goes: true);

    /// <summary>The icon of a lasting skill stays until it is cancelled.</summary>
    public void Set(string key, float time, float allTime) => PopUp(key, goes: false);

    public void Cancel() => icon.SceneObject.LocalScale = Vector3.Zero;

    public void OnStart(string key) { }

    public void OnEnd(string key)
    {
        if (auto)
            Cancel();
    }

    private void PopUp(string key, bool goes)
    {
        if (key.Length == 0)
            return;
        auto = goes;
        icon.SetData(key);
        anim.SetNotice(this);
        anim.Forward();
    }
}
