namespace Game.Elements;

using global::Core.Defines;
using Kiv;

// How a unit falls, vanishes or comes back.
public partial class UnitElement
{
    private const float VanishTime = 0.1f,
        DeathTime = 0.5f,
        DefeatTime = 1;

    /// <summary>Seconds that a death waits at most for hits that are still on their way.</summary>
    public float willDestroyTime = 2;

    private readonly Death _death;

    public UnitElement() => _death = new(this);

    /// <summary>Its death is being shown.</summary>
    public bool willDestroy => _death.IsRunning;

    /// <summary>The rules have destroyed it meanwhile.</summary>
    public bool destroy
    {
        get => _death.IsConfirmed;
        set => _death.IsConfirmed = value;
    }

    public void SignChange(Cast cast, SkillDefine skill, int i)
    {
        _death.CountShots(i);
        if (!_death.IsUnderFire)
            RefreshPanel();
    }

    /// <summary>Shows the figures falling, also those that were hidden.</summary>
    public void DoDestroy()
    {
        UnitSkin.Show();
        UnitSkin.Die();
    }

    protected override void OnRecovery()
    {
        _death.Stop();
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
        // A hero may fall and go in one frame, and the HUD has to offer his revival.
        if (_info.IsDue)
            EmitInfo();
        _info.Forget();
        readyEngine = null;
        _death.Cancel();
        _death.ForgetShots();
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
                UnitSkin.Hide();
                BeDie(DefeatTime);
                break;
            case MessageEvent.Destroy:
                UnitSkin.Flash();
                BeDie(VanishTime);
                break;
            default:
                // A hero is beaten, not dead: he will be back.
                if (State.Category == UnitState.Hero)
                    UnitSkin.Lose();
                BeDie(DeathTime);
                break;
        }
    }

    private void BeDie(float seconds)
    {
        _death.Begin(seconds);
        PathPart.Clear();
        UnitSkin.Stop();
        RefreshRoad();
        RefreshPanel();
    }

    private void Revive()
    {
        _death.Cancel();
        delayDestroy = false;
        PlaceAt(State.Cell);
        UnitSkin.Revive();
        Panel?.RefreshBuff(BuffManager.GetSimpleBuffList());
    }
}
