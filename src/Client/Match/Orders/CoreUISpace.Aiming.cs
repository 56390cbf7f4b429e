namespace Game.Spaces;

using System.Numerics;
using Game.Defines;
using Game.Elements;
using Game.Scripts.Panel;
using global::Core.Defines;
using Kiv;

// Drags that begin on the HUD: a skill or an item looks for its target, a command for a territory or a building.
public partial class CoreUISpace
{
    private DirectDefine _direct = null!;

    /// <summary>The cell that a skill aims at; otherwise it aims at a building or at nothing.</summary>
    private GridInfo? _selectInfo;

    /// <summary>"goTo", "deploy", "cancel" or "move".</summary>
    private string _commandKey = "";

    /// <summary>An area's skill, or a thing that is put on a cell, must reach the ground behind a building too.</summary>
    private bool AimsAtGround =>
        _dragStatus == DragStatus.Select
        && (
            _direct.TargetMode == TargetModeDefine.Range
            || _direct.ValidTarget(DefineType.NodeByte, "road")
            || _direct.ValidTarget(DefineType.NodeByte, "")
        );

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
        // Releasing over the HUD cancels the aim, whatever lies on the map below.
        if (IsOverCanvas(pointer))
            AimAtHud(pointer);
        else
            ScreenDrag(pointer.X, pointer.Y);
        if (_dragStatus != DragStatus.Select)
            View.drag2DSelect.SetEnd(pointer);
    }

    private void AimAtHud(Vector2 pointer)
    {
        if (_dragStatus == DragStatus.Select)
            SetSkillTarget(null, null, GetRealPoint(pointer.X, pointer.Y));
        else
            AimCommand(null);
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
            StartAiming(direct, "Skill", direct.Icon);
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
            StartAiming(direct, "Item", tool.Icon);
        }
    }

    private void StartAiming(DirectDefine direct, string iconGroup, string iconName)
    {
        if (!TryStartHudDrag(DragStatus.Select))
            return;
        _direct = direct;
        var icon = Plates.Icon(iconGroup, iconName);
        View.skillShow.SetSprite(icon);
        View.dragSelect.SetSprite(icon);
        View.dragSelect.SetSize(direct.Range + 1);
        View.dragSelect.Show();
        MoveHudDrag();
    }

    private void AimSkill(Vector3 point)
    {
        var info = InfoAt(point);
        var isInMap = IsInMap(point);
        if (_direct.TargetMode == TargetModeDefine.Range)
        {
            SetSkillTarget(isInMap ? info : null, null, point);
        }
        else if (_direct.TargetMode != TargetModeDefine.Single || info is null)
        {
            SetSkillTarget(null, null, point);
        }
        else if (TakesCell(info, isInMap))
        {
            SetSkillTarget(info, null, point);
        }
        else
        {
            SetSkillTarget(
                null,
                isInMap && GetElement(point) is { } build && TakesBuilding(build) ? build : null,
                point
            );
        }
    }

    /// <summary>Things are put on cells of the player's own territory only.</summary>
    private bool TakesCell(GridInfo info, bool isInMap)
    {
        var isFreeRoad = isInMap && info is { road: true, buildElement: null, dataElements.Count: 0 };
        return _direct.ValidTarget(DefineType.NodeByte, isFreeRoad ? "road" : "")
            && OwnerOf(info)?.State.Relation == Relation.Self;
    }

    private bool TakesKind(BuildElement build) => _direct.ValidTarget(build.GetDataType(), build.GetKey());

    private bool TakesBuilding(BuildElement build) =>
        Global.IdentityData is { } player && TakesKind(build) && _direct.ValidIdentity(player, build.GetIdentityData());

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
            Page.Send(CoreSystemMessage.HandleCancel, ExplainMiss());
        }
    }

    /// <summary>The key of the text that says where the skill belongs; empty when it was taken back to the HUD.</summary>
    private string ExplainMiss()
    {
        var pointer = PointerPosition;
        if (IsOverCanvas(pointer))
            return "";
        if (_direct.ValidTarget(DefineType.NodeByte, "road"))
            return "HUD_AIM_ROAD";
        if (AimsAtGround)
            return "HUD_AIM_LAND";
        if (GetElement(GetRealPoint(pointer.X, pointer.Y)) is { } missed && !TakesKind(missed))
            return "HUD_AIM_KIND";
        var takers = Map.Builds.Where(TakesBuilding).ToList();
        if (takers.Count == 0)
            return "HUD_AIM_NONE";
        return takers.Exists(IsOwnSide) ? "HUD_AIM_OWN" : "HUD_AIM_ENEMY";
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
        Unmark(_targetElement);
        _targetElement = build;
        build?.Select();
        if (build is null)
            Page.Send(CoreSystemMessage.HandleCancelTarget);
        else
            Page.Send(CoreSystemMessage.HandleSelectTarget, (object)build.GetPosition());
    }

    private void DropCommand()
    {
        View.drag2DSelect.Hide();
        if (_targetElement is not { } target)
            return;
        Unmark(target);
        if (_commandKey == "move")
        {
            Page.Send(CoreSystemMessage.UnitMove, (object)target.Offset);
        }
        else if (_commandKey == "cancel")
        {
            Page.Send(CoreSystemMessage.CancelAuto, (object)target.Offset);
        }
        else if (_commandKey is "goTo" or "deploy" && Formation.Count > 0)
        {
            SendOrder(isGroup: true, Formation, target, path: []);
        }
    }

    /// <summary>The buildings of the formation stay marked.</summary>
    private void Unmark(BuildElement? build)
    {
        if (build is not null && !InSelect(build))
            build.Cancel();
    }
}
