namespace Game.Elements;

using System.Numerics;
using Fog;
using Game.Basics;
using Game.Effects;
using Game.Scripts.Overlay;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// A building of the match: its model in the owner's colour, its plate, its territory, its share of the local side's vision,
/// and the lines of its standing orders. Each report brings a new <see cref="BuildState"/>; the element shows what differs.
/// </summary>
public partial class BuildElement : CoreElement, Caster, Target
{
    /// <summary>So long after a warning the next attack is news again.</summary>
    private const float CalmSeconds = 12;

    /// <summary>Troops that are at most so many cells behind others attack with them. Later ones meet new defenders.</summary>
    private const int BandLength = 6;

    private const int LongestLine = 60;

    /// <summary>Prefix of the names of the plate's and the minimap marker's templates.</summary>
    public string panelKey = "";
    public BuffManager BuffManager = null!;

    /// <summary>Buildings are what the game is about: they stand a little larger than their cell.</summary>
    public float skinScale = 1;

    /// <summary>Stands for the building on the minimap and in the table view.</summary>
    public SpriteRenderer? mapItem;

    private readonly Vision _vision = new();
    private readonly Territory _territory;
    private readonly InfoEvent _info = new(CoreEventType.Build);
    private readonly List<RoadShow> _waveRoads = [];
    private MiniMapItem? MiniMapItem;
    private ShowRange? ShowRange;
    private ShowGuide? ShowGuide,
        TargetGuide;
    private FogOfWar? FogOfWar;
    private DefaultEffect? Damage;
    private Action<BuildElement, string>? mapRemoveCb;
    private int _angle;
    private bool _isSelected,
        _isPointedOut;

    /// <summary>The last report gave it to another side.</summary>
    private bool _wasCaptured;
    private float _lastThreat = float.MinValue;
    private float _lastAlarm = float.MinValue;
    private float _lastDanger = float.MinValue;
    private double _lostAt = double.MinValue;

    public BuildElement() => _territory = new(() => State.Cell);

    public BuildState State { get; private set; } = null!;

    /// <summary>The live object of the rules; see <see cref="ObjectState.Source"/>.</summary>
    public GameBuild Data => State.Build;
    public BuildSkin? BuildSkin => GetSkin() as BuildSkin;
    public Vector2Int Offset => State.Cell;

    /// <summary>Taken from the player a moment ago: he may not have seen it yet.</summary>
    public bool IsJustLost => !State.IsSelf && Stage.Clock.RealTime - _lostAt < 3;

    private bool IsMarked => _isSelected || _isPointedOut;

    /// <summary>The key of the formation that the building belongs to.</summary>
    public string mapKey { get; private set; } = "";

    public override object GetId() => State.Id;

    public override string GetKey() => State.Key;

    public override byte GetDataType() => DefineType.BuildByte;

    public override DefineData GetDefineData() => Data;

    public override IdentityData GetIdentityData() => Data;

    public override Vector2Int GetNode() => State.Cell;

    public override Vector3 GetPosition() => SceneObject.Position;

    public override float GetRadius() => (BuildSkin?.radius ?? 0) * skinScale;

    public override float GetHeight() => (BuildSkin?.GetHeight() ?? 0) * skinScale;

    public CastSkin? GetCastObject() => BuildSkin;

    public CastSkin? GetCastObject(int index) => BuildSkin;

    public SceneObject? GetHit(Cast cast) => BuildSkin?.center;

    public SceneObject? GetHit(int index, Cast cast) => BuildSkin?.center;

    /// <summary>A building is never kept for the sake of a shot, so it need not count them.</summary>
    public void SignChange(Cast cast, SkillDefine skill, int i) { }

    /// <summary>Buildings stay on the map, also in the fog.</summary>
    public override bool GetVisible(bool view, bool area, int level) => true;

    /// <param name="angle">where the map lets it look, in degrees</param>
    public void InitData(BuildState state, int angle)
    {
        State = state;
        _angle = angle;
        _info.IsDue = true;
        RefreshEntityData();
        MakeSkin();
        BuffManager.Init(state.Buffs, BuildSkin);
        JoinTerritory();
        RefreshSide();
        RefreshPlugins();
        ShowWaveRoads();
        BigGameService.single.CheckStatus(state.Cell, this);
        Refresh();
    }

    public void UpdateData(BuildState state)
    {
        var before = State;
        State = state;
        _info.IsDue = true;
        var captured = state.IdentityNumber != before.IdentityNumber || state.Account != before.Account;
        _wasCaptured = captured;
        var rebuilt = state.Key != before.Key || state.Family != before.Family;
        if (rebuilt)
            Rebuild(celebrates: !captured && state.Level >= before.Level);
        if (captured)
            ChangeSide(before);
        var looksOther = captured || rebuilt || state.Identity != before.Identity;
        if (looksOther)
            RefreshSide();
        RefreshPlugins();

        var buffsChanged = BuffManager.Refresh(state.Buffs);
        if (Panel is null)
            return;
        if (looksOther || state.ShowName != before.ShowName)
            RefreshPanelHead(Panel);
        if (buffsChanged)
            Panel.RefreshBuff(BuffManager.GetSimpleBuffList());
        RefreshPanel(Panel);
    }

    /// <summary>Colours everything anew after the colour mode has changed.</summary>
    public void RefreshArea() => RefreshAll();

    /// <summary>Shows anew all that depends on who is watching.</summary>
    public void RefreshAll()
    {
        RefreshSide();
        RefreshPlugins();
        if (Panel is null)
            return;
        RefreshPanelHead(Panel);
        RefreshPanel(Panel);
    }

    public override void OnMessage(EventMessage message)
    {
        Log("OnMessage", "message->{0}", message.Event);
        switch (message.Event)
        {
            case MessageEvent.Destroy:
                BuildSkin?.Destroy();
                break;
            case MessageEvent.Upgrade:
                BuildSkin?.Change();
                Panel?.Pop();
                // A captured building tells its new form before its new figures.
                if (State.IsSelf && !_wasCaptured)
                    Panel?.ShowValue(KindName, GetValue());
                break;
            case MessageEvent.Text when State.IsSelf:
            case MessageEvent.EventMessage:
                // The author of a map may have written more. The notice of the event shows all of it.
                Panel?.SetText(ForeignText.Shorten(message.Params?[0]?.ToString() ?? "", LongestLine));
                break;
            case MessageEvent.DefenseBuild when Panel is not null:
                BuildSkin?.Hit();
                break;
            case MessageEvent.Open or MessageEvent.Close:
                ShowStatus();
                break;
            case MessageEvent.Change when message.Content is ChangeMessage change:
                if (Panel is not null && (ShowHealth() || Global.IsPartner(change.Origin)))
                    ShowChange(change.Change);
                if (change.Origin is GameUnit { UnitCategory: not UnitState.Troops } besieger)
                    WarnOfSiege(besieger);
                break;
            case MessageEvent.Skill:
                BigGameService.single.MakeEngine(this, message)?.Ignition();
                break;
            case MessageEvent.Use when message.Params is [int directId, Vector2Int cell]:
                if (Global.ViewShow || State.IsSelf || BigGameService.single.IsSeen(cell))
                    UseMark.Show(directId, cell, SideLook.Colour(State.Identity, State.Relation));
                break;
        }
    }

    public override void OnUpdate()
    {
        if (Panel is not null)
            RefreshIncomeTimers(Panel);
        if (_info.IsDue)
            _info.Emit(Data.GetInfo(isShown: State.Relation == Relation.Self));
    }

    public override void Select() => SetSelected(true);

    public override void Cancel() => SetSelected(false);

    /// <summary>Marks it like a selected building while the pointer is over its row in the HUD's list.</summary>
    public void PointOut(bool isPointedOut)
    {
        _isPointedOut = isPointedOut;
        ShowMark();
    }

    /// <summary>Calls for the player's eye, once in each wave of attacks, and tells whose troops come and how many, or which hero.</summary>
    public void RaiseAlarm(UnitState attacker)
    {
        var now = Stage.Clock.Time;
        var isNew = now - _lastThreat > CalmSeconds;
        _lastThreat = now;
        // The garrison may leave while they come, and the player may look elsewhere.
        WarnOfDefeat(attacker);
        if (isNew && State.IsSelf)
            ShowAlarm(attacker, ArmyOf(attacker).Where(unit => unit.ShowHealth()).Sum(unit => unit.State.Health));
    }

    /// <summary>Tells the player once in a while that his capital has fewer troops than an enemy sends against it.</summary>
    public void WarnOfDefeat(UnitState attacker)
    {
        var now = Stage.Clock.Time;
        var service = BigGameService.single;
        if (!State.IsSelf || State.Family != BuildFamily.Base || now - _lastDanger <= CalmSeconds)
            return;
        var distance = HexCube.Distance(service.FindUnit(attacker.Id)?.Offset ?? Offset, Offset);
        var army = ArmyOf(attacker)
            .Where(unit => HexCube.Distance(unit.Offset, Offset) - distance is >= 0 and <= BandLength);
        if (army.Sum(unit => unit.State.Health) <= State.Health)
            return;
        _lastDanger = now;
        service.ReportCapitalInDanger(
            service.Builds.Any(build => build != this && build.State is { IsOnLocalSide: true, OwnTroops: > 0 })
        );
    }

    /// <summary>All troops that his side sends against this building.</summary>
    private IEnumerable<UnitElement> ArmyOf(UnitState attacker) =>
        BigGameService.single.Units.Where(unit =>
            unit.State.Category == UnitState.Troops
            && unit.State.IdentityNumber == attacker.IdentityNumber
            && unit.Threatens(Offset)
        );

    private void ShowAlarm(UnitState attacker, int troops)
    {
        _lastAlarm = Stage.Clock.Time;
        BuildSkin?.Find();
        OverlayService.single.ApplyOverlayText("alarm", Panel, sign => ((AlarmSign)sign).Play(attacker, troops));
    }

    /// <summary>A hero or a machine strikes from outside for as long as it likes. Only troops on the road strike back.</summary>
    private void WarnOfSiege(GameUnit besieger)
    {
        var service = BigGameService.single;
        if (!State.IsSelf || Panel is null || !besieger.IsEnemy(Data))
            return;
        if (besieger.UnitCategory == UnitState.Hero && !service.HasExplainedSiege)
        {
            service.HasExplainedSiege = true;
            Panel.SetText("HERO_BESIEGES");
        }
        if (Stage.Clock.Time - _lastAlarm > CalmSeconds && service.FindUnit(besieger.IdProp.Id) is { } attacker)
            ShowAlarm(attacker.State, troops: 0);
    }

    /// <param name="cb">is told when the building changes hands, and with that leaves the formation</param>
    public void SetMapKey(string key, Action<BuildElement, string>? cb)
    {
        mapKey = key;
        mapRemoveCb = cb;
        AreaService.single.SetMapAreaKey(State.Cell, key);
    }

    protected override void OnRecovery()
    {
        base.OnRecovery();
        _isPointedOut = false;
        Cancel();
        SetMapKey("", null);
        _territory.Set(null);
        AreaService.single.ShowMapArea(null, State.Cell);
        MiniMapService.single.CloseMiniMapItem(MiniMapItem);
        BuffManager.Clear();
        _vision.Clear();
        _info.Forget();
        ClearPlugins();
        ClearSkin();
    }

    private void SetSelected(bool selected)
    {
        _isSelected = selected;
        ShowMark();
    }

    private void ShowMark()
    {
        if (IsMarked)
        {
            BuildSkin?.Select();
            ShowRange?.Select();
            AreaService.single.SelectMapArea(State.Cell);
        }
        else
        {
            BuildSkin?.Cancel();
            ShowRange?.Cancel();
            AreaService.single.CancelMapArea(State.Cell);
        }
    }

    private void MakeSkin()
    {
        ClearSkin();
        SetSkin($"Build/{State.Family}-{State.Key}");
        // A building that a map has defined itself looks like its family's plain one.
        SetSkin($"Build/{State.Family}-{State.Family}");
        SetSkin("Build/custom-custom");
        skin?.LocalScale = new(skinScale);
        BuildSkin?.Init();
        BuildSkin?.SetRotation(EulerAngles.ToRotation(new(0, _angle, 0)));
        ShowStatus();
    }

    private void Rebuild(bool celebrates)
    {
        BuffManager.Clear();
        MakeSkin();
        BuffManager.Init(State.Buffs, BuildSkin);
        if (IsMarked)
            BuildSkin?.Select();
        if (celebrates && Panel is not null)
            BuildSkin?.LevelUp();
    }

    private void ShowStatus()
    {
        if (State.Status == GameBuildStatus.Destroy)
            BuildSkin?.Destroy();
        else
            BuildSkin?.Recovery();
        if (State.Status == GameBuildStatus.Open)
            BuildSkin?.Open();
        else
            BuildSkin?.Close();
    }

    private void ChangeSide(BuildState before)
    {
        RefreshEntityData();
        JoinTerritory();
        mapRemoveCb?.Invoke(this, mapKey);

        var isWitnessed = Panel is not null || State.GivesVision;
        if (isWitnessed)
        {
            CaptureEffect.Show(GetPosition(), SideLook.Colour(State.Identity, State.Relation));
            BuildSkin?.Change();
            Panel?.Pop();
        }
        if (State.Relation == Relation.Self)
        {
            EffectSound.Play(SoundType.Capture, null);
        }
        else if (before.Relation == Relation.Self)
        {
            _lostAt = Stage.Clock.RealTime;
            EffectSound.Play(SoundType.Warning, null);
        }
    }

    /// <summary>A gate holds a passage, not land.</summary>
    private void JoinTerritory() => _territory.Set(State.Family == BuildFamily.Gate ? null : State.Account);

    private void RefreshSide()
    {
        var colour = SideLook.Colour(State.Identity, State.Relation);
        BuildSkin?.Set(State.Identity, State.Group, State.Relation);
        mapItem?.Colour = colour.Lit(0.7f);
        AreaService.single.ShowMapArea(State.Account, State.Cell);
        if (State.Account is { } account)
            AreaService.single.ShowArea(account);
        RoadService.single.RefreshRoad(State.Cell);
        if (State.Family != BuildFamily.Base)
        {
            MiniMapService.single.CloseMiniMapItem(MiniMapItem);
            return;
        }
        MiniMapService.single.OpenMiniMapItem($"{panelKey}Build", ref MiniMapItem, this);
        MiniMapItem?.SetColor(colour);
        MiniMapItem?.Set(IsOther ? State.Identity.ToString().ToLowerInvariant() : BuildFamily.Base);
    }
}
