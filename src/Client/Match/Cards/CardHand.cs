namespace project.game.view;

using System.Numerics;
using Game;
using Game.Defines;
using Hexmarch.Engine.Documents;
using Kiv;
using project.core.view;

/// <summary>
/// The local player's five item cards and his gold, in matches that deal items as cards. A card is dragged onto the
/// map to play it, or held to read it. The hand only shows and calls back; the battle page plays the card.
/// </summary>
public sealed partial class CardHand : Element
{
    public const int HandSize = GameLogicModule.CardModeHandSize;
    private const int Empty = 0;

    /// <summary>Stands in for the id of a card that was played, so that the same card is drawn anew.</summary>
    private const int Played = -1;
    private const int DealMs = 350;
    private const string CardClass = "cr-card";

    private readonly Element _bar;
    private readonly Element _handArea;
    private readonly Element[] _cardSlots = new Element[HandSize];
    private readonly int[] _slotIds = new int[HandSize];
    private readonly Element _goldRow;
    private readonly Element _coinIcon;
    private readonly GameLabel _goldLabel;
    private readonly GameLabel _doubleLabel;
    private bool _initialized;
    private int _lastGold;

    public CardHand()
    {
        _bar = this.Append("cr-hand-bar");
        _handArea = _bar.Append("cr-hand-area");
        for (var slot = 0; slot < HandSize; slot++)
            _cardSlots[slot] = CreateCardSlot();
        _goldRow = _bar.Append("cr-gold-wrap").Append("cr-gold-row");
        _coinIcon = _goldRow.Append("cr-coin-icon");
        _goldLabel = _goldRow.Append(GameLabel.Plain("0"), "cr-gold-label");
        _doubleLabel = _goldRow.Append(new GameLabel("CARD_DOUBLE"), "cr-double-label");
        this.IgnorePointer();
        ListenToPointer();
    }

    public bool HasPlayed { get; private set; }

    /// <summary>The row of cards, while the player can pay one of them.</summary>
    public Element? PlayableCards =>
        Enumerable.Range(0, HandSize).Any(slot => ItemAt(slot)?.Buy <= _lastGold) ? _handArea : null;

    public void InsertLevelIcon(Element icon) => _bar.Insert(0, icon);

    public void Refresh()
    {
        if (PlayerService.single.GetCurrentPlayer() is not { gold: var gold })
            return;
        if (gold != _lastGold)
        {
            _goldLabel.text = $"{gold}";
            SpawnGoldChange(gold - _lastGold);
            _lastGold = gold;
        }
        RefreshHand(gold);
        _initialized = true;
    }

    private void RefreshHand(int gold)
    {
        for (var slot = 0; slot < HandSize; slot++)
        {
            if (slot == _dragSlot)
                continue;
            var id = PlayerService.single.CardAt(slot);
            if (id != _slotIds[slot])
                UpdateCardSlot(_cardSlots[slot], id, animate: _initialized && _slotIds[slot] == Empty);
            _slotIds[slot] = id;
            if (id != Empty)
                _cardSlots[slot].SetClass("cr-card--disabled", !(ItemAt(slot)?.Buy <= gold));
        }
    }

    private Element CreateCardSlot()
    {
        var card = _handArea.Append($"{CardClass} cr-card--empty");
        var badge = card.Append("cr-cost-badge");
        badge.Append("cr-cost-coin");
        badge.Append(new GameLabel(), "cr-cost-label");
        card.Append(new IconView(), "cr-card-icon");
        card.Append(new GameLabel(), "cr-card-name");
        return card;
    }

    private static void UpdateCardSlot(Element card, int id, bool animate)
    {
        var icon = card.Find<IconView>()!;
        var name = card.Find<GameLabel>(withClass: "cr-card-name")!;
        var cost = card.Find<GameLabel>(withClass: "cr-cost-label")!;
        card.SetClass("cr-card--empty", id == Empty);
        if (id == Empty)
        {
            icon.Style.BackgroundImage = null;
            name.text = cost.text = "";
            return;
        }
        if (GameCoreManager.single.GetTool(id) is { } item)
        {
            icon.Load("Item", item.Icon);
            name.locKey = item.Name;
            cost.text = $"{item.Buy}";
        }
        if (animate)
            PopIn(card);
    }

    private static void PopIn(Element card)
    {
        card.Style.Scale = new Vector2(0.3f);
        card.Style.Opacity = 0;
        card.NextTick(() =>
        {
            card.AddClass("cr-card--animating");
            card.Style.Scale = null;
            card.Style.Opacity = null;
        });
        card.After(DealMs, () => card.RemoveClass("cr-card--animating"));
    }

    private static Tool? ItemAt(int slot) => GameCoreManager.single.GetTool(PlayerService.single.CardAt(slot));
}
