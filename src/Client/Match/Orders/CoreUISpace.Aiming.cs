namespace Game.Spaces;

using System.Numerics;
using Game.Defines;
using Game.Elements;
using Game.Scripts.Panel;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.view;
using project.game.component;
using project.game.define;

// Drags that begin on the HUD: a skill or an item looks for its target, a command for a territory or a building.
public partial class CoreUISpace
{
    /// <summary>The ring of a range takes in the middles of the cells in reach, and of no others.</summary>
    private const float RingEdge = 0.65f;

    private DirectDefine _direct = null!;

    /// <summary>What is being aimed, a skill or an item, as the player knows it.</summary>
    private (string Name, Texture? Icon) _sign;

    /// <summary>The cell that a skill aims at; otherwise it aims at a building or at nothing.</summary>
    private GridInfo? _selectInfo;

    /// <summary>Why a skill that is dropped now does nothing: the key of a text.</summary>
    private string _miss = "";

    /// <summary>For what <see cref="_miss"/> holds. The match is asked again only when this changes.</summary>
    private (GridInfo? Cell, BuildElement? Build, int Frame)? _asked;

    /// <summary>"goTo", "deploy", "cancel" or "move".</summary>
    private string _commandKey = "";

    private bool SendsFormation => _commandKey is "goTo" or "deploy" && Formation.Count > 0;

    /// <summary>An area's skill, or a thing that is put on a cell, must reach the ground behind a building too.</summary>
    private bool AimsAtGround =>
        _dragStatus == DragStatus.Select
        && (
            _direct.TargetMode == TargetModeDefine.Range
            || _direct.ValidTarget(DefineType.NodeByte, "road")
            || _direct.ValidTarget(DefineType.NodeByte, "")
        );

    /// <summary>It needs troops at its target, so the match's answer would reveal armies in the fog.</summary>
    private bool FallsOnTroops =>
        _direct.ValidTargetType(DefineType.UnitByte) && _direct.ReleaseType != ReleaseType.MapArea;

    private void BindAiming()
    {
        Page.On(CoreSystemEvent.SelectTarget, (int id) => StartSkill(id));
        Page.On(CoreSystemEvent.SelectItemTarget, (int id) => StartItem(id));
        Page.On(CoreSystemEvent.SelectArea, (string key) => StartCommand(DragStatus.SelectArea, key));
        Page.On(CoreSystemEvent.SelectBuild, (string key) => StartCommand(DragStatus.SelectBuild, key));
        BindHudDrag(DragStatus.Select, CoreSystemEvent.SelectTarget, CoreSystemEvent.CancelTarget);
        BindHudDrag(DragStatus.Select, CoreSystemEvent.SelectItemTarget, CoreSystemEvent.CancelItemTarget);
        BindHudDrag(DragStatus.SelectArea, CoreSystemEvent.SelectArea, CoreSystemEvent.CancelArea);
        BindHudDrag(DragStatus.SelectBuild, CoreSystemEvent.SelectBuild, CoreSystemEvent.CancelBuild);
    }

    private void BindHudDrag(DragStatus status, SystemValue move, SystemValue end)
    {
        Page.On(
            move,
            () =>
            {
                if (_dragStatus == status)
                    MoveHudDrag();
            }
        );
        Page.On(
            end,
            () =>
            {
                if (_dragStatus != status)
                    return;
                MoveHudDrag();
                ScreenDragExit();
                OtherDragEnd();
            }
        );
    }

    private void MoveHudDrag()
    {
        var pointer = PointerPosition;
        // The order's label follows it, and a control's handler runs before this frame's pointer is read.
        SystemInput.cp = pointer;
        // Releasing over the HUD cancels the aim, whatever lies on the map below.
        if (Overlays.PointerOverUi(pointer))
            AimAtHud(pointer);
        else
            ScreenDrag(pointer.X, pointer.Y);
        if (_dragStatus != DragStatus.Select)
            View.drag2DSelect.SetEnd(pointer);
    }

    private void AimAtHud(Vector2 pointer)
    {
        _miss = "";
        _asked = null;
        if (_dragStatus == DragStatus.Select)
        {
            SetSkillTarget(null, null, GetRealPoint(pointer.X, pointer.Y));
            orderCount?.Hide();
        }
        else
        {
            AimCommand(null);
        }
    }

    private bool TryStartHudDrag(DragStatus status)
    {
        if (_dragStatus != DragStatus.None)
            return false;
        OtherDragStart();
        ScreenDragEnter();
        _dragStatus = status;
        return true;
    }

    private void StartSkill(int directId)
    {
        if (GameCoreManager.single.GetDirect(directId) is { } direct)
            StartAiming(direct, direct.Name, Plates.Icon("Skill", direct.Icon));
        else
            LogTools.Error("[SelectTarget] GetDirect({0}) returned null", [directId]);
    }

    private void StartItem(int toolId)
    {
        if (GameCoreManager.single.Get<Tool>(toolId) is not { } tool)
        {
            LogTools.Error("[SelectItemTarget] GetTool({0}) returned null", [toolId]);
        }
        else if (GameCoreManager.single.GetDirect(tool.DirectId) is not { } direct)
        {
            LogTools.Error(
                "[SelectItemTarget] GetDirect({0}) returned null, tool={1}/{2}",
                [tool.DirectId, tool.Name, tool.Icon]
            );
        }
        else
        {
            StartAiming(direct, tool.Name, Plates.Icon("Item", tool.Icon));
        }
    }

    private void StartAiming(DirectDefine direct, string name, Texture? icon)
    {
        if (!TryStartHudDrag(DragStatus.Select))
            return;
        _direct = direct;
        _asked = null;
        _sign = (name, icon);
        View.skillShow.SetSprite(icon);
        View.dragSelect.SetSprite(icon);
        View.dragSelect.SetSize(direct.Range == 0 ? 1 : direct.Range + RingEdge);
        View.dragSelect.Show();
        MoveHudDrag();
    }

    /// <summary>The match itself says whether the skill would do anything there.</summary>
    private void AimSkill(Vector3 point)
    {
        // Troops are met at sea too.
        var cell = AimsAtGround ? InfoAt(point) : null;
        var build = !AimsAtGround && IsInMap(point) ? GetElement(point) : null;
        var question = (cell, build, PlayerService.single.Frame);
        if (_asked != question)
        {
            _asked = question;
            _miss = RefuseSkill(cell, build);
            orderCount?.ShowAim(_sign.Name, _sign.Icon, build, _miss);
        }
        orderCount?.Follow();
        if (_miss == "")
            SetSkillTarget(cell, build, point);
        else
            SetSkillTarget(null, null, cell is null ? point : Cells.Centre(cell.offset));
    }

    private string RefuseSkill(GridInfo? cell, BuildElement? build)
    {
        if (AimsAtGround && cell is null)
            return "HUD_AIM_MAP";
        if (cell is null)
        {
            var refusal = PlayerService.single.RefuseAim(_direct.Id, DefineType.BuildByte, Packed(build?.Offset));
            return refusal == "" ? MachinePanel.Refuse(_direct.Key, Packed(build?.Offset)) : refusal;
        }
        if (FallsOnTroops && !Global.ViewShow && !BigGameService.single.IsSeen(cell.offset))
            return "HUD_AIM_UNSEEN";
        return PlayerService.single.RefuseAim(_direct.Id, DefineType.NodeByte, Packed(cell.offset));
    }

    private static byte[]? Packed(Vector2Int? cell) => cell is { } place ? MathTools.ToVector2Byte(place) : null;

    private void SetSkillTarget(GridInfo? cell, BuildElement? build, Vector3 point)
    {
        var hasChanged = cell != _selectInfo || build != _targetElement;
        _selectInfo = cell;
        _targetElement = build;
        if ((cell is null ? build?.GetPosition() : Cells.OnGround(cell.offset)) is { } target)
        {
            View.dragSelect.ShowOk(target);
            if (hasChanged)
                Page.Send(CoreSystemMessage.HandleSelectTarget, (object)target);
            return;
        }
        View.dragSelect.ShowError(TerrainHeight.Lift(point));
        if (hasChanged)
            Page.Send(CoreSystemMessage.HandleCancelTarget);
    }

    private void DropSkill()
    {
        View.dragSelect.Hide();
        orderCount?.Hide();
        if (_selectInfo is { } cell)
        {
            View.skillShow.Show(Cells.OnGround(cell.offset));
            Page.Send(CoreSystemMessage.HandleSelectNode, (object)MathTools.ToVector2Byte(cell.offset));
        }
        else if (_targetElement is { } build)
        {
            _chosenElement = build;
            View.skillShow.Show(build);
            Page.Send(CoreSystemMessage.HandleSelectBuild, (object)MathTools.ToVector2Byte(build.Offset));
        }
        else
        {
            Page.Send(CoreSystemMessage.HandleCancel, _miss);
        }
    }

    private void StartCommand(DragStatus status, string key)
    {
        if (!TryStartHudDrag(status))
            return;
        _commandKey = key;
        View.drag2DSelect.Show();
        View.drag2DSelect.SetStart(PointerPosition);
        MoveHudDrag();
    }

    private void AimCommand(BuildElement? build)
    {
        if (build is null)
            View.drag2DSelect.ShowError();
        else
            View.drag2DSelect.ShowOk();
        if (build == _targetElement)
            return;
        var before = _targetElement;
        _targetElement = build;
        ShowMarch(build);
        ShowMark(before);
        build?.Select();
        if (build is null)
            Page.Send(CoreSystemMessage.HandleCancelTarget);
        else
            Page.Send(CoreSystemMessage.HandleSelectTarget, (object)build.GetPosition());
    }

    /// <summary>The way of the dragged hero, or of the formation's troops, takes the place of the straight line.</summary>
    private void ShowMarch(BuildElement? target)
    {
        Arrows.Cancel();
        orderCount?.Hide();
        View.drag2DSelect.Show();
        if (target is null)
            return;
        if (_commandKey == "move")
            ShowHeroMarch(target);
        else if (SendsFormation)
            ShowFormationMarch(target);
    }

    private void ShowFormationMarch(BuildElement target)
    {
        Arrows.SelectElementList(Formation, target);
        View.drag2DSelect.Hide();
    }

    /// <summary>Also tells who stands on his way.</summary>
    private void ShowHeroMarch(BuildElement target)
    {
        var hero = Page.state["handle"][HeroList.DRAGGED_HERO];
        var (refusal, way) = PlayerService.single.PlanHeroMarch(hero[UnitInfoSimple.Id].Text, target.Offset);
        if (refusal != "")
        {
            orderCount?.Refuse(Texts.Translate(refusal));
            return;
        }
        Arrows.Ready(HexCube.FromOffset(way[0]), Map.FindBuild(way[0])!);
        Arrows.SelectElementAndPath(target, way);
        View.drag2DSelect.Hide();
        var name = Texts.Translate(hero[UnitInfoSimple.UnitInfo]["name"].Text);
        orderCount?.ShowHero(name, target, Arrows.Roads);
    }

    private void DropCommand()
    {
        ShowMarch(null);
        View.drag2DSelect.Hide();
        if (_targetElement is not { } target)
        {
            if (_commandKey != "move" && Overlays.PointerOverUi(PointerPosition))
                ClickCommand();
            return;
        }
        ShowMark(target);
        if (_commandKey == "move")
            Page.Send(CoreSystemMessage.UnitMove, (object)target.Offset);
        else if (_commandKey == "cancel")
            Page.Send(CoreSystemMessage.CancelAuto, (object)target.Offset);
        else if (SendsFormation)
            SendOrder(isGroup: true, Formation, target, path: []);
    }

    /// <summary>A click on an order of a formation. Only stopping needs no target; the others have to be dragged to one.</summary>
    private void ClickCommand()
    {
        var senders = Formation.FindAll(build => build.State.OwnOrder is not null);
        if (_commandKey != "cancel" || senders.Count == 0)
            Toast.Info(_commandKey == "cancel" ? "HUD_GROUP_IDLE" : "HUD_GROUPS_HINT");
        else
            senders.ForEach(build => Page.Send(CoreSystemMessage.CancelAuto, (object)build.Offset));
    }

    /// <summary>A building is marked only while it belongs to the formation.</summary>
    private void ShowMark(BuildElement? build)
    {
        if (build is not null && InSelect(build))
            build.Select();
        else
            build?.Cancel();
    }
}
