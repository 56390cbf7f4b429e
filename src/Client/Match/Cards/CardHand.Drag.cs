namespace project.game.view;

using System.Numerics;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

// Pressing a card: its description, and lifting it out of the hand onto the map.
public sealed partial class CardHand
{
    private const int NoSlot = -1;
    private const int LongPressMs = 300;
    private const float DragMoveThreshold = 12;
    private const int FadeMs = 150;
    private const string DraggingClass = "cr-card--dragging";

    /// <summary>A card that can be played was lifted: its item id and its slot.</summary>
    public Action<int, int>? OnCardDown;
    public Action? OnCardDragging;

    /// <summary>The card was let go over the map. The receiver answers once whether it was played.</summary>
    public Action<Action<bool>>? OnCardRelease;

    /// <summary>The card went back into the hand: the aim ends and nothing is played.</summary>
    public Action? OnCardCancel;

    private int _dragSlot = NoSlot;
    private int _pointerId;
    private Vector2 _pressPanelPos;
    private Vector2 _pointerPanelPos;

    /// <summary>Holds the place of the lifted card; none while no card is lifted.</summary>
    private Element? _placeholder;

    /// <summary>The map has a target under the lifted card.</summary>
    private bool _targetSelected;
    private TimedCall? _longPressSchedule;
    private Element? _descBubble;

    private Element DragLayer => Parent ?? this;

    /// <summary>A card's description is open.</summary>
    public bool IsReading => _descBubble is not null;

    private bool IsOverHand => _bar.WorldRect.Contains(_pointerPanelPos.X, _pointerPanelPos.Y);

    /// <summary>The lifted card snaps onto the target.</summary>
    public void OnTargetSelected(Vector3 worldPos)
    {
        // The map also reports the targets of skills and orders, while no card is lifted.
        if (_placeholder is null || Panel is null || Camera.Main is not { } camera)
            return;
        _targetSelected = true;
        var card = _cardSlots[_dragSlot];
        card.MoveTo(
            DragLayer.ToLocal(Panel.FromScreen(MathTools.ToUIVector2(camera.ToScreen(worldPos)))) - card.Size / 2
        );
        card.Style.Opacity = 1;
    }

    public void OnTargetCancelled()
    {
        _targetSelected = false;
        if (_placeholder is not null)
            _cardSlots[_dragSlot].Style.Opacity = null;
    }

    private void ListenToPointer()
    {
        _bar.TakesPointer = true;
        _bar.On<PointerDown>(_ => SystemInput.viewDragging = true);
        _bar.On<PointerUp>(_ => ReleaseMap());
        _bar.On<PointerLeave>(_ => ReleaseMap());
        foreach (var (slot, card) in _cardSlots.Index())
        {
            card.TakesPointer = true;
            card.On<PointerDown>(press => HandleDown(slot, press));
            card.On<PointerMove>(move => HandleDrag(slot, move));
            card.On<PointerUp>(release => HandleUp(slot, release));
            card.On<PointerEnter>(_ => Hover(slot));
            card.On<PointerLeave>(_ => Hover(NoSlot));
            card.On<CaptureLost>(_ => TakeBack(slot));
        }
        On<Detached>(_ => OnRemoved());
    }

    /// <summary>Hovering over a card shows its description.</summary>
    private void Hover(int slot)
    {
        if (_dragSlot != NoSlot)
            return;
        HideCardDescription();
        if (slot != NoSlot)
            _longPressSchedule = After(LongPressMs, () => ShowCardDescription(slot));
    }

    private void ReleaseMap() => SystemInput.viewDragging = _placeholder is not null;

    /// <summary>The tree must not change while it leaves its panel: the card goes back if the hand is shown again.</summary>
    private void OnRemoved()
    {
        SystemInput.viewDragging = false;
        if (_placeholder is not null)
            OnCardCancel?.Invoke();
        NextTick(() => TakeBack(_dragSlot));
    }

    private void HandleDown(int slot, PointerDown press)
    {
        if (ItemAt(slot) is not { } item || press.Button != 0)
            return;
        press.Stop();
        // A second finger, or a card whose successor is not shown yet.
        if (_dragSlot != NoSlot || _slotIds[slot] != item.Id)
            return;
        var card = _cardSlots[slot];
        _dragSlot = slot;
        _pointerId = press.Pointer;
        _pressPanelPos = _pointerPanelPos = press.Position;
        HideCardDescription();
        _longPressSchedule = After(LongPressMs, () => ShowCardDescription(slot));
        card.CapturePointer(press.Pointer);
        if (PlayerService.single.GetCurrentPlayer()?.gold >= item.Buy && item.DirectId > 0)
        {
            Lift(card);
            OnCardDown?.Invoke(item.Id, slot);
        }
    }

    private void Lift(Element card)
    {
        SystemInput.viewDragging = true;
        var corner = card.CentreIn(DragLayer) - card.Size / 2;
        _placeholder = new Element { Class = CardClass, TakesPointer = false };
        _placeholder.Style.Visibility = Visibility.Hidden;
        _handArea.Insert(_handArea.IndexOf(card), _placeholder);
        card.AddClass(DraggingClass);
        card.TakesPointer = false;
        card.MoveTo(corner);
        DragLayer.Add(card);
    }

    private void HandleDrag(int slot, PointerMove move)
    {
        if (slot != _dragSlot || move.Pointer != _pointerId)
            return;
        move.Stop();
        if (_longPressSchedule is not null && Vector2.Distance(move.Position, _pressPanelPos) <= DragMoveThreshold)
            return;
        _pointerPanelPos = move.Position;
        HideCardDescription();
        if (_placeholder is null)
        {
            if (!IsOverHand && _cardSlots[slot].HasClass("cr-card--disabled"))
                Refuse(slot);
            return;
        }
        OnCardDragging?.Invoke();
        PlaceLiftedCard();
    }

    private void Refuse(int slot)
    {
        Toast.Warn("金币不足");
        TakeBack(slot);
    }

    /// <summary>The card follows the pointer, unless it stands on a target.</summary>
    private void PlaceLiftedCard()
    {
        if (_placeholder is null || _longPressSchedule is not null || _targetSelected)
            return;
        var card = _cardSlots[_dragSlot];
        card.MoveTo(DragLayer.ToLocal(_pointerPanelPos) - card.Size / 2);
    }

    private void HandleUp(int slot, PointerUp release)
    {
        if (slot != _dragSlot || release.Pointer != _pointerId)
            return;
        release.Stop();
        _pointerPanelPos = release.Position;
        // Releasing over the hand must not play the card on the map behind it.
        if (IsOverHand)
            TakeBack(slot);
        else if (EndPress())
            OnCardRelease?.Invoke(played => ShowOutcome(slot, played));
    }

    private void TakeBack(int slot)
    {
        if (slot != NoSlot && slot == _dragSlot && EndPress())
            OnCardCancel?.Invoke();
    }

    /// <summary>True when a card was lifted; it is back in its place.</summary>
    private bool EndPress()
    {
        var card = _cardSlots[_dragSlot];
        _dragSlot = NoSlot;
        HideCardDescription();
        card.ReleasePointer(_pointerId);
        if (_placeholder is not { } placeholder)
            return false;
        _placeholder = null;
        _targetSelected = false;
        SystemInput.viewDragging = false;
        card.RemoveClass(DraggingClass);
        card.Style.Opacity = null;
        // Until the next layout it still lies under the pointer, and would hide the map from the drop.
        card.NextTick(() => card.TakesPointer = true);
        card.Style.Left = card.Style.Top = null;
        _handArea.Insert(_handArea.IndexOf(placeholder), card);
        placeholder.Remove();
        return true;
    }

    private void ShowOutcome(int slot, bool played)
    {
        var card = _cardSlots[slot];
        if (!played)
        {
            card.Style.Scale = new Vector2(0.8f);
            card.NextTick(() => card.Style.Scale = null);
            return;
        }
        HasPlayed = true;
        card.FadeOut(
            FadeMs,
            () =>
            {
                _slotIds[slot] = Played;
                card.Style.Opacity = null;
                Refresh();
            }
        );
    }

    private void ShowCardDescription(int slot)
    {
        const float Gap = 8;
        if (ItemAt(slot) is not { } item)
            return;
        var card = _cardSlots[slot];
        _descBubble = DragLayer.Append("cr-desc-bubble");
        _descBubble.Append(new GameLabel(item.Name), "cr-desc-title");
        _descBubble.Append(new GameLabel(item.Desc), "cr-desc-body");
        _descBubble.IgnorePointer();
        _descBubble.MoveTo(card.CentreIn(DragLayer) - new Vector2(0, card.Height / 2 + Gap));
    }

    private void HideCardDescription()
    {
        _longPressSchedule?.Stop();
        _longPressSchedule = null;
        _descBubble?.Remove();
        _descBubble = null;
    }
}
