namespace Game.Elements;

using System.Numerics;
using Game.Basics;
using Game.Scripts.Panel;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>A zone of the map that opens and closes by its timetable. It may belong to a side, wander and cast skills.</summary>
public class AreaElement : DataElement, Caster, CastSkin, Move
{
    /// <summary>Prefix of the plate's template name.</summary>
    public string panelKey = "";

    /// <summary>It holds a territory; it shows the road that it wanders along.</summary>
    public bool map,
        road;
    public AreaSkin AreaSkin = null!;
    public GridPathPart PathPart = null!;

    private readonly Footsteps _steps = new();
    private RoadShow? RoadShow;

    public AreaState State { get; private set; } = null!;

    /// <summary>The live object of the rules; see <see cref="ObjectState.Source"/>.</summary>
    public GameArea Data => State.Area;

    /// <summary>The plate while it is open.</summary>
    public AreaPanel? Panel { get; private set; }

    public override string GetKey() => State.Key;

    public override byte GetDataType() => DefineType.AreaByte;

    public override DefineData GetDefineData() => Data;

    public override IdentityData GetIdentityData() => Data;

    public override Vector2Int GetNode() => State.Cell;

    public override Vector3 GetRealPosition() => SceneObject.Position;

    public override float GetHeight() => 0;

    public CastSkin GetCastObject() => this;

    public CastSkin GetCastObject(int index) => this;

    public SceneObject GetOrigin(SkillDefine skill) => SceneObject;

    public float GetMoveSpeedTime() => State.Move.Speed;

    public float GetMoveSpeed() => State.Move.WorldSpeed;

    public float GetRotateSpeed() => 0;

    public float GetKeepRadius() => 0;

    void CastSkin.LookAt(Vector3 position) { }

    void CastSkin.SetAngle(float angle) { }

    void Move.OnMoveStart() { }

    void Move.OnMoveStop() { }

    public override bool GetVisible(bool view, bool area, int level) => area && level < 2;

    public override bool GetPanelVisible(bool visible, bool view, bool area, int level) => visible && level == 0;

    public override void OnInit()
    {
        base.OnInit();
        PathPart.Init(this);
        _steps.Restart(SceneObject.Position);
    }

    public void InitData(AreaState state)
    {
        State = state;
        var move = state.Move;
        if (road && move.Plan.Length > 1)
        {
            RoadShow = ObjectService.single.MakeBase<RoadShow>("AreaRoad");
            RoadShow?.SetPath(RoadService.single.GetRoad(move.Plan));
        }
        if (move.IsMoving && move.Index < move.Positions.Length)
            PathPart.MoveHexPosition(move.Positions, move.Index, move.Plan, move.PlanIndex);
        RefreshShow();
    }

    public void UpdateData(AreaState state) => State = state;

    public void RefreshShow()
    {
        if (!map)
            return;
        AreaService.single.ShowMapArea(State.Account, point);
        if (State.Account is { } owner)
            AreaService.single.Join(owner, point);
    }

    public override void SetLevel(int level)
    {
        if (level > 0)
        {
            AreaSkin.Hide();
            return;
        }
        AreaSkin.Show();
        ShowOpen(State.IsOpen);
    }

    public override void ShowPanel()
    {
        Panel = OpenPanel<AreaPanel>($"{panelKey}Area");
        // A countdown has to say what it is for: a closed area is hardly seen.
        Panel?.SetName(State is { Name: "", HasTimetable: true } ? State.KindName : State.Name);
        ShowCountdown(State.IsOpen);
    }

    public override void HidePanel()
    {
        Panel = null;
        base.HidePanel();
    }

    public override void OnMessage(EventMessage message)
    {
        var move = State.Move;
        switch (message)
        {
            case { Event: MessageEvent.Move, Params: [int index, int progress] } when index < move.Positions.Length:
                PathPart.MoveHexPosition(move.Positions, index, move.Plan, move.PlanIndex, progress);
                break;
            case { Event: MessageEvent.Wait, Params: [int index, ..] } when index < move.Positions.Length:
                PathPart.StopHexPosition(move.Positions[index]);
                break;
            case { Event: MessageEvent.Skill }:
                BigGameService.single.MakeEngine(this, message)?.Ignition();
                break;
            case { Event: MessageEvent.OnOpen or MessageEvent.OnClose }:
                var isOpen = message.Event == MessageEvent.OnOpen;
                if (IsVisible())
                    ShowOpen(isOpen);
                ShowCountdown(isOpen);
                break;
        }
    }

    public override void OnUpdate()
    {
        PathPart.OnUpdate();
        _steps.Add(GetPosition(), Global.gameTime);
        UpdatePosition(_steps.At(BigGameService.single.Clock.Time));
    }

    public override Json GetValue() =>
        Json.List()
            .Entry("openSustained", State.OpenSustainedTime / 1000)
            .Entry("openWait", State.OpenWaitTime)
            .Entry("breakAttack", Data.AbilityProp.GetAttr(0))
            .Entry("speed", Data.AbilityProp.GetAttr(1));

    protected override void OnRecovery()
    {
        base.OnRecovery();
        PathPart.Clear();
        ObjectService.single.DestroyObj(RoadShow?.SceneObject);
        RoadShow = null;
        if (map && State.Account is { } owner)
            AreaService.single.Leave(owner, point);
    }

    private void ShowOpen(bool isOpen)
    {
        if (isOpen)
            AreaSkin.Open();
        else
            AreaSkin.Close();
    }

    /// <summary>Until it begins, or until it next opens or closes.</summary>
    private void ShowCountdown(bool isOpen)
    {
        var isEarly = State.HasTimetable && Global.gameTime < State.StartTime + State.DelayTime;
        var phase = isOpen ? State.OpenSustainedTime : State.OpenWaitTime;
        Panel?.ShowTime(isEarly || phase > 0);
        if (isEarly)
            Panel?.SetTime(State.StartTime, State.DelayTime);
        else
            Panel?.SetTime(State.OpenTime, phase);
    }
}
