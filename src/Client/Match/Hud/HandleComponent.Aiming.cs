namespace project.game.component;

using System.Numerics;
using Game.Defines;
using Game.Spaces;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;
using project.core.view;
using project.game.define;
using project.game.request;

// Skills, machine commands and items are dragged from the HUD onto the map, which reports what they were dropped on.
public sealed partial class HandleComponent
{
    private const int NoItem = -1;
    private const string Held = Keys.Held;

    /// <summary>The slot of the item or card that is being aimed. The battle page sets it for a card.</summary>
    public int currentItem = NoItem;

    /// <summary>Set by the battle page when a card is released; told once whether the card was played.</summary>
    public Action<bool>? _cardUseCallback;

    private int currentDirect;
    private string currentCommandKey = "";
    private Vector2 _aimBeganAt;

    /// <summary>The second of the engine's clock at which each skill was last used.</summary>
    private readonly Dictionary<int, int> coolTimeMap = [];

    private bool IsAiming => currentDirect > 0 || currentCommandKey != "" || currentItem != NoItem;

    private void InitAiming()
    {
        BindAim(Keys.SkillDrag, AimSkill, CoreSystemEvent.SelectTarget, CoreSystemEvent.CancelTarget);
        BindAim(Keys.CommandDrag, AimCommand, CoreSystemEvent.SelectTarget, CoreSystemEvent.CancelTarget);
        BindAim(Keys.ItemHandle, AimItem, CoreSystemEvent.SelectItemTarget, CoreSystemEvent.CancelItemTarget);
        Page.OnEvent(Keys.CoolTimeOut, UIEvent.TimeOut, (int _) => Page.RefreshUI());

        Page.Receive(CoreSystemMessage.HandleSelectBuild, (object? target) => Execute(DefineType.BuildByte, target));
        Page.Receive(CoreSystemMessage.HandleSelectUnit, (object? target) => Execute(DefineType.UnitByte, target));
        Page.Receive(CoreSystemMessage.HandleSelectNode, (object? target) => Execute(DefineType.NodeByte, target));
        Page.Receive(CoreSystemMessage.HandleCancel, (string advice) => OnMissed(advice));

        // On match maps the battle page takes these two over for the card hand.
        Page.Receive(CoreSystemMessage.HandleSelectTarget, (object? _) => OnTargetFound());
        Page.Receive(CoreSystemMessage.HandleCancelTarget, () => MarkTarget(false));
    }

    private void BindAim(string eventKey, Action<int> begin, SystemValue move, SystemValue release)
    {
        Page.OnEvent(
            eventKey,
            UIEvent.Down,
            (int index) =>
            {
                CancelAim();
                _aimBeganAt = SystemInput.cp;
                begin(index);
            }
        );
        Page.OnEvent(eventKey, UIEvent.Drag, (int _) => Page.Trigger(move));
        Page.OnEvent(eventKey, UIEvent.Up, (int _) => Release(release));
    }

    /// <summary>A click without a drag shows a hint on how to aim.</summary>
    private void Release(SystemValue release)
    {
        if (IsAiming && Vector2.Distance(SystemInput.cp, _aimBeganAt) < SystemInput.moveDistance)
            Toast.Info("HUD_DRAG_TO_MAP");
        Page.Trigger(release);
    }

    private void AimSkill(int index)
    {
        var skill = state[Keys.SkillList][index];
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
        var command = state[Keys.CommandList][index];
        if (command[DirectInfo.Value].Int == 0)
        {
            Toast.Warn("HUD_NO_WORKSHOP");
            return;
        }
        currentCommandKey = command[DirectInfo.Key].Text;
        Page.Trigger(CoreSystemEvent.SelectTarget, command[DirectInfo.Id].Int);
    }

    private void AimItem(int index)
    {
        currentItem = index;
        Page.Trigger(CoreSystemEvent.SelectItemTarget, state[Keys.SelectItemList][index][ItemInfo.Id].Int);
    }

    private void OnTargetFound()
    {
        Play(SoundType.Select);
        MarkTarget(true);
    }

    private void MarkTarget(bool isValid)
    {
        if (state[Keys.SelectTarget].Flag != isValid)
            Set(Keys.SelectTarget, isValid);
    }

    private void OnMissed(string advice)
    {
        if (IsAiming && advice != "")
            Toast.Info(advice);
        CancelAim();
    }

    /// <summary>Cancels the aim, so that a target which the map reports afterwards is ignored.</summary>
    public void CancelAim() => TakeAim().CardUsed?.Invoke(false);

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
            OpenMachines(aim.Command, target);
        else if (aim.Skill > 0)
            PlayerRequest.UseSkill(aim.Skill, dataType, target, OnSuccess(() => OnSkillUsed(aim.Skill)));
        else if (aim.Slot != NoItem && GameCoreManager.single.MapConfig?.ItemCardMode == true)
            PlayerRequest.UseCard(aim.Slot, view.CardHand.HandSize, dataType, target, aim.CardUsed ?? Ignore);
        else if (aim.Slot != NoItem)
            UseItem(aim.Slot, dataType, target);
    }

    /// <summary>The slot is shown empty at once: the match takes a second use of it for a broken command.</summary>
    private void UseItem(int slot, byte dataType, object? target)
    {
        state[Keys.SelectItemList][slot][Held] = false;
        Page.RefreshUI();
        PlayerRequest.UseItem(slot, dataType, target, WhileAlive<bool>(OnAnswer));

        void OnAnswer(bool isUsed)
        {
            if (isUsed)
                Page.Trigger(Event.ItemUsed);
            PlayerRequest.GetItemList(OnItems);
        }
    }

    private void OnSkillUsed(int skill)
    {
        // Rounded up: the HUD must not call a skill ready before the match does.
        coolTimeMap[skill] = (int)MathF.Ceiling(Stage.Clock.Time);
        RefreshCoolTimes();
        Play(SoundType.Cast);
        Page.Trigger(Event.UseSkill);
    }

    private void RefreshCoolTimes()
    {
        foreach (var skill in state[Keys.SkillList])
        {
            var wasUsed = coolTimeMap.TryGetValue(skill[DirectInfo.Id].Int, out var usedAt);
            skill[DirectInfo.CoolTimeStart] = usedAt;
            skill[DirectInfo.CoolTimeEnd] = wasUsed ? usedAt + skill[DirectInfo.CoolTime].Int : 0;
        }
        Page.RefreshUI();
    }

    private void OnItems(Json slots) => Set(Keys.SelectItemList, CountCopies(slots));

    /// <summary>Marks the slots that hold something, and tells each how many hold the same.</summary>
    private static Json CountCopies(Json slots)
    {
        foreach (var slot in slots)
        {
            var id = slot[ItemInfo.Id].Int;
            slot[Held] = id != 0;
            if (id != 0)
                slot[ItemInfo.Number] = slots.Count(other => other[ItemInfo.Id].Int == id);
        }
        return slots;
    }

    private readonly record struct Aim(string Command, int Skill, int Slot, Action<bool>? CardUsed);
}
