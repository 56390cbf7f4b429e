namespace Game.Spaces;

using Game.Managers;
using Hexmarch.Engine;
using Kiv;

/// <summary>The root of the main menu's scene. It connects the page, and shows the models that the page asks for.</summary>
public sealed class MainSpace : BaseUISpace
{
    public BaseGameSpace centerGameSpace = null!;
    public ShowCharacter ShowCharacter = null!;
    public ShowCharacter ShowCharacterSkin = null!;
    public ShowUnit ShowUnit = null!;
    public ShowHero ShowHero = null!;
    public ShowHero ShowHeroSkin = null!;
    public ShowBuild ShowBuild = null!;
    public SoundClip? music;

    public override void InitBefore() => LogTools.Log("InitBefore");

    public override void Init()
    {
        LogTools.Log("Init");
        centerGameSpace.Init();
        GameCenter.single.PlayBGM(music);
    }

    public override void InitAfter()
    {
        LogTools.Log("InitAfter");
        Page.On(MainSpaceEvent.ShowCharacter, (string name) => ShowCharacter.Set(name));
        BindView(ShowUnit, MainSpaceEvent.ShowUnit, MainSpaceEvent.HideUnit);
        BindView(ShowBuild, MainSpaceEvent.ShowBuild, MainSpaceEvent.HideBuild);
        BindView(ShowHero, MainSpaceEvent.ShowHero, MainSpaceEvent.HideHero);
        BindSkin(
            ShowCharacterSkin,
            ShowCharacterSkin.Set,
            ShowUnit.skin,
            MainSpaceEvent.ShowCharacterSkin,
            MainSpaceEvent.HideCharacterSkin
        );
        BindSkin(
            ShowHeroSkin,
            ShowHeroSkin.Set,
            ShowHero.skin,
            MainSpaceEvent.ShowHeroSkin,
            MainSpaceEvent.HideHeroSkin
        );
        if (GameSingleManager.single.IsLogin())
            Connect();
        else
            Page.Receive(SystemMessage.LoginFinish, Connect);
    }

    public override void OnConnect() => Page.Send(CoreSystemMessage.GameConnect);

    public override void OnReconnect() => Page.Send(CoreSystemMessage.GameReconnect);

    private void BindView(ShowStage view, SystemValue show, SystemValue hide)
    {
        Page.On(
            show,
            (string name) =>
            {
                view.Set(name);
                view.Show();
            }
        );
        Page.On(hide, view.Hide);
    }

    /// <summary>A skin that is for sale takes the place of the worn one: two would not fit between the panels.</summary>
    private void BindSkin(Component view, Action<string> setSkin, ShowcaseSkin worn, SystemValue show, SystemValue hide)
    {
        Page.On(
            show,
            (string name) =>
            {
                view.SceneObject.Active = true;
                worn.SceneObject.Active = false;
                setSkin(name);
            }
        );
        Page.On(
            hide,
            () =>
            {
                view.SceneObject.Active = false;
                worn.SceneObject.Active = true;
            }
        );
    }
}
