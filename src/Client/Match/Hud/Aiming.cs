namespace project.game.component;

using System.Numerics;
using Game.Spaces;
using global::Core.Defines;
using Hexmarch.Engine;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;

/// <summary>
/// Skills, machine commands and items are dragged from the HUD onto the map, which reports what they were dropped on.
/// </summary>
public sealed class Aiming : HudPart
{
    /// <summary>The orders to machines.</summary>
    [StateKey]
    public const string COMMAND_LIST = "commandList";

    [StateKey]
    private const string SKILL_LIST = "skillList",
        SELECT_TARGET = "selectTarget";

    /// <summary>The commands of groups in the overview share COMMAND_DRAG, and the shop shares ITEM_HANDLE.</summary>
    [EventKey]
    public const string COMMAND_DRAG = "commandDrag",
        ITEM_HANDLE = "itemHandle";

    [EventKey]
    private const string SKILL_DRAG = "skillDrag",
        COOL_TIME_OUT = "coolTimeOut";

    private const int NoItem = -1;

    /// <summary>The slot of the item or card that is being aimed.</summary>
    private int currentItem = NoItem;

    private Action<bool>? _cardUseCallback;
    private int currentDirect;
    private string currentCommandKey = "";
    private Vector2 _beganAt;

    /// <summary>The second of the engine's clock at which each skill was last used.</summary>
    private readonly Dictionary<int, int> coolTimeMap = [];

    public Aiming(HandleComponent hud)
        : base(hud)
    {
        BindAim(SKILL_DRAG, AimSkill, CoreSystemEvent.SelectTarget, CoreSystemEvent.CancelTarget);
        BindAim(COMMAND_DRAG, AimCommand, CoreSystemEvent.SelectTarget, CoreSystemEvent.CancelTarget);
        BindAim(ITEM_HANDLE, AimItem, CoreSystemEvent.SelectItemTarget, CoreSystemEvent.CancelItemTarget);
        Page.OnEvent(COOL_TIME_OUT, UIEvent.TimeOut, (int _) => Page.RefreshUI());

        Page.Receive(CoreSystemMessage.HandleSelectBuild, (object? target) => Execute(DefineType.BuildByte, target));
        Page.Receive(CoreSystemMessage.HandleSelectUnit, (object? target) => Execute(DefineType.UnitByte, target));
        Page.Receive(CoreSystemMessage.HandleSelectNode, (object? target) => Execute(DefineType.NodeByte, target));
        Page.Receive(CoreSystemMessage.HandleCancel, (string advice) => OnMissed(advice));
        Page.Receive(CoreSystemMessage.HandleSelectTarget, (object? place) => OnTargetFound((Vector3)place!));
        Page.Receive(CoreSystemMessage.HandleCancelTarget, OnTargetLost);
    }

    private bool IsAiming => currentDirect > 0 || currentCommandKey != "" || currentItem != NoItem;

    protected internal override void OnMatchReady()
    {
        if (Tables.MapConfig is not { SkillDisabled: true })
            PlayerRequest.GetDirectList(skills => State[SKILL_LIST] = skills.Copy());
        PlayerRequest.GetCommandList(commands => State[COMMAND_LIST] = commands.Copy());
        CountMachines();
        ShowCoolTimes();
    }

    protected internal override void OnPlayerInfo() => CountMachines();

    protected internal override void OnCaughtUp() => CountMachines();

    public void AimCard(int toolId, int slot)
    {
        currentItem = slot;
        Page.Trigger(CoreSystemEvent.SelectItemTarget, toolId);
    }

    /// <param name="whenUsed">told once whether the card was played</param>
    public void DropCard(Action<bool> whenUsed)
    {
        _cardUseCallback = whenUsed;
        Page.Trigger(CoreSystemEvent.CancelItemTarget);
    }

    /// <summary>Cancels the aim, so that a target which the map reports afterwards is ignored.</summary>
    public void CancelAim() => TakeAim().CardUsed?.Invoke(false);

    public void MarkTarget(bool isValid)
    {
        if (State[SELECT_TARGET].Flag != isValid)
            Set(SELECT_TARGET, isValid);
    }

    private void CountMachines()
    {
        var machines = State[HandleComponent.SELF_INFO][SelfInfo.MachineTypeMap];
        foreach (var command in State[COMMAND_LIST])
            command[DirectInfo.Value] = machines[command[DirectInfo.Key].Text].Int;
    }

    private void BindAim(string eventKey, Action<int> begin, SystemValue move, SystemValue release)
    {
        Page.OnEvent(
            eventKey,
            UIEvent.Down,
            (int index) =>
            {
                CancelAim();
                _beganAt = SystemInput.cp;
                begin(index);
            }
        );
        Page.OnEvent(eventKey, UIEvent.Drag, (int _) => Page.Trigger(move));
        Page.OnEvent(eventKey, UIEvent.Up, (int _) => Release(release));
    }

    /// <summary>A click without a drag shows a hint on how to aim.</summary>
    private void Release(SystemValue release)
    {
        if (IsAiming && Vector2.Distance(SystemInput.cp, _beganAt) < SystemInput.moveDistance)
            Toast.Info("HUD_DRAG_TO_MAP");
        Page.Trigger(release);
    }

    private void AimSkill(int index)
    {
        var skill = State[SKILL_LIST][index];
        if (Stage.Clock.Time < skill[DirectInfo.CoolTimeEnd].Int)
        {
            Toast.Warn("技能还在冷却");
            return;
        }
        currentDirect = skill[DirectInfo.Id].Int;
        Page.Trigger(CoreSystemEvent.SelectTarget, currentDirect);
    }

    private void AimCommand(int index)
    {
        var command = State[COMMAND_LIST][index];
        if (command[DirectInfo.Value].Int == 0)
        {
            Toast.Warn("HUD_NO_WORKSHOP");
            return;
        }
        currentCommandKey = command[DirectInfo.Key].Text;
        Page.Trigger(CoreSystemEvent.SelectTarget, command[DirectInfo.Id].Int);
    }

    private void AimItem(int slot) => AimCard(Hud.Get<ItemSlots>()[slot][ItemInfo.Id].Int, slot);

    private void OnTargetFound(Vector3 place)
    {
        Play(SoundType.Select);
        MarkTarget(true);
        view.BattleView.Instance?.GetCardHand()?.OnTargetSelected(place);
    }

    private void OnTargetLost()
    {
        MarkTarget(false);
        view.BattleView.Instance?.GetCardHand()?.OnTargetCancelled();
    }

    private void OnMissed(string advice)
    {
        if (IsAiming && advice != "")
            Toast.Info(advice);
        CancelAim();
    }

    /// <summary>
    /// Returns the current aim and clears it. A command is answered a frame or more later, when the player may be
    /// aiming something else.
    /// </summary>
    private Aim TakeAim()
    {
        var aim = new Aim(currentCommandKey, currentDirect, currentItem, _cardUseCallback);
        currentCommandKey = "";
        currentDirect = 0;
        currentItem = NoItem;
        _cardUseCallback = null;
        return aim;
    }

    private void Execute(byte dataType, object? target)
    {
        var aim = TakeAim();
        if (aim.Command != "")
            Hud.Get<MachinePanel>().Open(aim.Command, target);
        else if (aim.Skill > 0)
            PlayerRequest.UseSkill(aim.Skill, dataType, target, OnSuccess(() => OnSkillUsed(aim.Skill)));
        else if (aim.Slot != NoItem && Tables.MapConfig?.ItemCardMode == true)
            PlayerRequest.UseCard(aim.Slot, dataType, target, aim.CardUsed ?? Ignore);
        else if (aim.Slot != NoItem)
            UseItem(aim.Slot, dataType, target);
    }

    private void UseItem(int slot, byte dataType, object? target)
    {
        var items = Hud.Get<ItemSlots>();
        items.Take(slot);
        PlayerRequest.UseItem(slot, dataType, target, WhileAlive<bool>(OnAnswer));

        void OnAnswer(bool isUsed)
        {
            if (isUsed)
                Page.Trigger(HandleComponent.Event.ItemUsed);
            items.Read();
        }
    }

    private void OnSkillUsed(int skill)
    {
        // Rounded up: the HUD must not call a skill ready before the match does.
        coolTimeMap[skill] = (int)MathF.Ceiling(Stage.Clock.Time);
        ShowCoolTimes();
        Play(SoundType.Cast);
        Page.Trigger(HandleComponent.Event.UseSkill);
    }

    private void ShowCoolTimes()
    {
        foreach (var skill in State[SKILL_LIST])
        {
            var wasUsed = coolTimeMap.TryGetValue(skill[DirectInfo.Id].Int, out var usedAt);
            skill[DirectInfo.CoolTimeStart] = usedAt;
            skill[DirectInfo.CoolTimeEnd] = wasUsed ? usedAt + skill[DirectInfo.CoolTime].Int : 0;
        }
        Page.RefreshUI();
    }

    private readonly record struct Aim(string Command, int Skill, int Slot, Action<bool>? CardUsed);
}
