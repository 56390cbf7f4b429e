namespace Game.Elements;

using global::Core.Defines;
using Kiv;

/// <summary>A death is shown to its end, and after the last shot that is still in the air, before the element goes.</summary>
public partial class UnitElement
{
    private const float VanishTime = 0.1f,
        DeathTime = 0.5f,
        DefeatTime = 1;

    /// <summary>Seconds that a death waits at most for hits that are still on their way.</summary>
    public float willDestroyTime = 2;

    /// <summary>Casts that are aimed at it and have not landed.</summary>
    private int signNum;
    private bool _isDying;

    /// <summary>Its death is being shown.</summary>
    public bool willDestroy { get; private set; }

    /// <summary>The rules have destroyed it meanwhile.</summary>
    public bool destroy { get; set; }

    public void SignChange(Cast cast, SkillDefine skill, int i)
    {
        signNum = Math.Max(0, signNum + i);
        if (signNum > 0)
            return;
        RefreshPanel();
        if (willDestroy)
            BeDestroy();
    }

    /// <summary>Shows the figures falling, also those that were hidden.</summary>
    public void DoDestroy()
    {
        UnitSkin.Show();
        UnitSkin.Die();
    }

    protected override void OnRecovery()
    {
        CancelCalls(nameof(BeDestroy));
        SetPanelVisible(false);
        PathPart.Clear();
        _road.Clear(State);
        LeaveCell();
        _vision.Clear();
        ClearPlugin(ref FogOfWar);
        mapItem.SceneObject.Active = false;
    }

    /// <summary>The fallen figures lay there until now.</summary>
    protected override void OnDestroyElement()
    {
        Hide();
        UnitSkin.Destroy();
        _info.Forget();
        readyEngine = null;
        signNum = 0;
        _isDying = willDestroy = destroy = false;
        base.OnDestroyElement();
    }

    private void OnFate(MessageEvent fate)
    {
        switch (fate)
        {
            case MessageEvent.Revive:
                Revive();
                break;
            case MessageEvent.Lose when State.Category == UnitState.Troops:
                UnitSkin.BattleLose();
                UnitSkin.Die();
                BeDie(DefeatTime);
                break;
            default:
                BeDie(fate == MessageEvent.Destroy ? VanishTime : DeathTime);
                break;
        }
    }

    private void BeDie(float seconds)
    {
        _isDying = willDestroy = true;
        PathPart.Clear();
        UnitSkin.Stop();
        RefreshRoad();
        RefreshPanel();
        CallLater(nameof(BeDestroy), BeDestroy, signNum == 0 ? seconds : willDestroyTime);
    }

    private void BeDestroy()
    {
        CancelCalls(nameof(BeDestroy));
        if (!exist)
            return;
        willDestroy = false;
        delayDestroy = true;
        UnitSkin.Die();
        if (destroy)
            BigGameService.single.DestroyUnit(this);
    }

    private void Revive()
    {
        CancelCalls(nameof(BeDestroy));
        _isDying = willDestroy = destroy = delayDestroy = false;
        PlaceAt(State.Cell);
        UnitSkin.Revive();
        Panel?.RefreshBuff(BuffManager.GetSimpleBuffList());
    }
}
