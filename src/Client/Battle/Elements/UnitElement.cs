namespace Game.Elements;

using System.Numerics;
using Game.Basics;
using Game.Defines;
using Game.Scripts.Panel;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// A troop group, a machine or a hero: its figures, its plate, its dot on the map, and for the player's own the road ahead.
/// Each report brings a new <see cref="UnitState"/>; the element shows what differs.
/// </summary>
public partial class UnitElement : CoreElement, Caster, Target, BaseEngine.Notice
{
    /// <summary>Prefix of the plate's template name.</summary>
    public string panelKey = "";
    public UnitSkin UnitSkin = null!;
    public BuffManager BuffManager = null!;

    /// <summary>Stands for the unit on the minimap and in the table view.</summary>
    public MapDot mapItem = null!;

    private readonly InfoEvent _info = new(CoreEventType.Unit);
    private BaseEngine? readyEngine;

    public UnitState State { get; private set; } = null!;

    /// <summary>The live object of the rules; see <see cref="ObjectState.Source"/>.</summary>
    public GameUnit Data => State.Unit;

    /// <summary>The plate while it is open.</summary>
    public UnitPanel? Panel { get; private set; }

    private bool IsOutside => State.Status is GameUnitStatus.Moving or GameUnitStatus.Retreating or GameUnitStatus.Die;

    public GameUnit GetUnitData() => Data;

    public override object GetId() => State.Id;

    public override string GetKey() => State.Key;

    public override byte GetDataType() => DefineType.UnitByte;

    public override DefineData GetDefineData() => Data;

    public override IdentityData GetIdentityData() => Data;

    public override Vector2Int GetNode() => Offset;

    public override int GetNumber() => UnitSkin.objs.Count;

    public override int GetTotal() => Data.BattleProp.Healths.Count;

    public override float GetHeight() => UnitSkin.GetHeight();

    public override Vector3 GetRealPosition() => SceneObject.Position;

    public override Quaternion GetRealRotation() => GetCastObject().GetRotation();

    public override Skin GetObject() => GetCastObject();

    public override Skin GetObject(int index) => GetCastObject(index);

    public CastSkin GetCastObject() => GetCastObject(0);

    /// <summary>A hidden figure is not moved, so the skin stands in for it.</summary>
    public CastSkin GetCastObject(int index) => UnitSkin.Figure(index) is { show: true } figure ? figure : UnitSkin;

    public SceneObject? GetHit(Cast cast) => GetHit(0, cast);

    public SceneObject? GetHit(int index, Cast cast) =>
        UnitSkin.Figure(index) is { show: true } figure ? figure.GetHit() : SceneObject;

    public Json GetBuffList() => BuffManager.GetBuffList();

    public override bool GetVisible(bool view, bool area, int level) => view && area && level < 2 && IsOutside;

    public override bool GetPanelVisible(bool visible, bool view, bool area, int level) => visible;

    /// <summary>The player may count these troops.</summary>
    public bool ShowHealth() => State.IsBoss || (State.Status == GameUnitStatus.Moving && IsKnown);

    private bool IsKnown => Global.StatusShow || State.IsOnLocalSide || State.IdentityNumber == 0;

    public override void OnInit()
    {
        base.OnInit();
        UnitSkin.Init(this);
        PathPart.Init(this);
        PathPart.SetNotice(this);
    }

    public void InitData(UnitState state)
    {
        State = state;
        RefreshEntityData();
        PlaceAt(state.Cell);
        JoinWalk();
        RefreshRoad();
        RefreshMapItem();
        Refresh();
        NeedRefresh();
    }

    public void UpdateData(UnitState state)
    {
        var before = State;
        if (state.Move.Speed != before.Move.Speed)
            PathPart.CatchUp(state.Move.Time);
        State = state;
        if (state.Key != before.Key && IsVisible())
            MakeFigures();
        if (state.Status != before.Status)
            UnitSkin.SetRunning(state.Status == GameUnitStatus.Retreating);
        if (state.View != before.View)
            RefreshVision();
        RefreshRoad();
        if (BuffManager.Refresh(state.Buffs))
            Panel?.RefreshBuff(BuffManager.GetSimpleBuffList());
        if (state.Health == before.Health && state.Status == before.Status)
            return;
        NeedRefresh();
        RefreshMapItem();
        if (!_death.IsUnderFire)
            RefreshPanel();
    }

    /// <summary>Shows anew all that depends on the language, the colour mode or who is watching.</summary>
    public void RefreshAll()
    {
        RefreshVision();
        RefreshRoad();
        RefreshMapItem();
        UnitSkin.Set(State.Identity, Group.None, State.Relation);
        Panel?.Set(State.Identity, State.Group, State.Relation);
        Panel?.SetName(State.Name);
        RefreshPanel();
    }

    /// <summary>The HUD follows the player's own heroes only.</summary>
    public void NeedRefresh() => _info.IsDue |= State is { Category: UnitState.Hero, Relation: Relation.Self };

    public override void Show()
    {
        MakeFigures();
        base.Show();
    }

    public override void Hide()
    {
        BuffManager.Clear();
        base.Hide();
    }

    public override void SetLevel(int level)
    {
        if (level == 0)
            UnitSkin.FullShow();
        else
            UnitSkin.SimpleShow();
        Panel?.SetFull(level == 0);
    }

    public override void ShowPanel()
    {
        var former = OverlayItem;
        Panel = OpenPanel<UnitPanel>($"{panelKey}{(State.IsBoss ? "Boss" : "Unit")}-{State.Category}");
        if (Panel != former)
            Panel?.SendToBack();
        Panel?.Set(State.Identity, State.Group, State.Relation);
        Panel?.Neighbour = FindNeighbour();
        Panel?.SetName(State.Name);
        Panel?.SetIcon(State.Key);
        Panel?.RefreshBuff(BuffManager.GetSimpleBuffList());
        RefreshPanel();
    }

    public override void HidePanel()
    {
        Panel = null;
        base.HidePanel();
    }

    public override void OnMessage(EventMessage message)
    {
        if (debug)
            Log("OnMessage", "message->{0}", message.Event);
        switch (message.Event)
        {
            case MessageEvent.Destroy or MessageEvent.Die or MessageEvent.Lose or MessageEvent.Revive:
                OnFate(message.Event);
                break;
            // The battle centre reports each victory too, with the place of the fight.
            case MessageEvent.Win when message.Content is null:
                UnitSkin.Win();
                break;
            case MessageEvent.Text when State.IsSelf:
                Panel?.SetText(message.Params?[0]?.ToString() ?? "");
                break;
            case MessageEvent.Change when message.Content is ChangeMessage change:
                if (ShowsChange(change))
                    ShowChange(change.Change);
                break;
            case MessageEvent.Skill when BigGameService.single.MakeEngine(this, message) is { } engine:
                Ignite(engine);
                break;
            default:
                OnMoveMessage(message);
                break;
        }
    }

    public override void OnUpdate()
    {
        Walk();
        mapItem.SceneObject.Active = IsOutside && !_death.HasBegun && IsInSight;
        if (_info.IsDue)
            EmitInfo();
    }

    /// <summary>Only the player's own heroes are reported, and the HUD lists what is marked as his.</summary>
    private void EmitInfo() => _info.Emit(Data.GetInfo(isShown: true));

    public override void Select() => UnitSkin.Select();

    public override void Cancel() => UnitSkin.Cancel();

    public void OnHit(SkillDefine skill, int time) => UnitSkin.Hit();

    /// <summary>Its figures as a list of {"key", "value"}.</summary>
    public Json GetValue()
    {
        var attr = Data.AbilityProp.Attr;
        return Json.List()
            .Entry("attack", attr.Attack)
            .Entry("defense", attr.Defense)
            .Entry("breakAttack", attr.BreakAttack)
            .Entry("health", attr.Health);
    }

    void BaseEngine.Notice.Start(SkillDefine skill)
    {
        if ((SkillPlan)skill.skillPlan is SkillPlan.ShootMultiple or SkillPlan.Buff)
            UnitSkin.Cast();
        else
            UnitSkin.Attack();
    }

    // Engines are pooled: one that has ended must not be cancelled later, when it carries somebody else's cast.
    void BaseEngine.Notice.End(SkillDefine skill) => readyEngine = null;

    void BaseEngine.Notice.Stop(SkillDefine skill) => readyEngine = null;

    void BaseEngine.Notice.Cancel(SkillDefine skill) => readyEngine = null;

    void BaseEngine.Notice.Ready(SkillDefine skill) { }

    private void Ignite(BaseEngine engine)
    {
        if (engine.skill.castType == SkillCastType.Ready)
        {
            readyEngine?.Cancel();
            readyEngine = engine;
        }
        engine.Ignition(this);
    }

    private void MakeFigures()
    {
        BuffManager.Clear();
        UnitSkin.SetItem(State.Key, State.Category == UnitState.Troops ? Math.Max(1, State.Level) : 0);
        UnitSkin.Set(GameCoreManager.single.GetStrengthen(State.StrengthenId)?.Key ?? State.Key);
        UnitSkin.Set(State.Identity, Group.None, State.Relation);
        BuffManager.Init(State.Buffs, UnitSkin);
    }

    private void RefreshPanel()
    {
        if (Panel is null)
            return;
        Panel.ShowHealth(ShowHealth() && !_death.HasBegun);
        if (_death.HasBegun)
            Panel.RefreshBuff([]);
        Panel.SetStatus(State.Status);
        Panel.SetNum(State.Health);
        Panel.SetHealth(State.Health, State.AllHealth);
    }

    private void RefreshMapItem() => mapItem.Set(State, ShowHealth());

    private bool ShowsChange(ChangeMessage message)
    {
        var change = message.Change;
        if (Panel is null || change.type is not (ChangeType.AddHealth or ChangeType.SubHealth))
            return false;
        var isByFriend = Global.IsPartner(message.Origin);
        if (!(ShowHealth() || isByFriend) || message.TaskType == TaskType.Reach)
            return false;
        if (message.TaskType != TaskType.Touch)
            return true;

        // Two groups that meet stand on one spot and lose alike: one number tells it.
        var isPlain = OVERLAY_TEXT_TYPE.Convert(change.specialList.FirstOrDefault()) == OVERLAY_TEXT_TYPE.PUTONG;
        if (State.IsOnLocalSide)
            return change.type == ChangeType.AddHealth || !isPlain;
        if (change.type == ChangeType.AddHealth)
            return false;
        return isByFriend || string.CompareOrdinal(State.Id, message.Origin?.GetId() as string ?? State.Id) <= 0;
    }
}
