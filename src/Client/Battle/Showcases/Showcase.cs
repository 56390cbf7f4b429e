namespace Kiv;

using Hexmarch.Engine;
using static SystemValue;

public class ShowcaseEvent : SystemEvent
{
    public static readonly SystemValue Open = Gain;
    public static readonly SystemValue Close = Gain;

    /// <summary>With the name of the model.</summary>
    public static readonly SystemValue ChangeSkin = Gain;
}

public class ShowcaseMessage : SystemMessage;

/// <summary>A model on a stage that a page opens, closes and changes.</summary>
public class Showcase : Component
{
    public ShowcaseSkin skin = null!;

    public BasePage? Page { get; private set; }

    public void Init(BasePage page)
    {
        Page = page;
        page.On(ShowcaseEvent.Open, Open);
        page.On(ShowcaseEvent.Close, Close);
        page.On(ShowcaseEvent.ChangeSkin, (string name) => skin.Set(name));
    }

    public void Open() => SceneObject.Active = true;

    public void Close() => SceneObject.Active = false;
}

/// <summary>A model on a stage of a menu scene, to which the menu's camera goes while it is shown.</summary>
public abstract class ShowStage : Component
{
    public Camera Camera = null!;
    public ShowcaseSkin skin = null!;

    /// <summary>Where the camera stands otherwise, and where it stands for this stage.</summary>
    public SceneObject mainCameraObj = null!,
        unitCameraObj = null!;

    public void Set(string name) => skin.Set(name);

    public void Show()
    {
        SceneObject.Active = true;
        MoveCamera(unitCameraObj);
    }

    public void Hide()
    {
        SceneObject.Active = false;
        MoveCamera(mainCameraObj);
    }

    private void MoveCamera(SceneObject pose)
    {
        Camera.SceneObject.Position = pose.Position;
        Camera.SceneObject.Rotation = pose.Rotation;
    }
}

public class ShowBuild : ShowStage;

public class ShowHero : ShowStage;

public class ShowUnit : ShowStage;

/// <summary>A character's troops in their three sizes.</summary>
public class ShowCharacter : Component
{
    public ShowcaseSkin center = null!;

    /// <summary>A view of the commander alone leaves them out.</summary>
    public ShowcaseSkin? small,
        middle,
        large;

    public void Set(string name)
    {
        center.Set($"{name}-small");
        small?.Set($"{name}-small");
        middle?.Set($"{name}-middle");
        large?.Set($"{name}-large");
    }
}
