namespace project.core.view;

using Hexmarch.Engine.Documents;

/// <summary>A choice of literal texts. Its list opens below the field, or above it where there is more room.</summary>
public sealed class GameDropdown : Element
{
    public const float PopupMaxHeight = 500;

    /// <summary>The height of "game-dropdown__item" in the style sheet.</summary>
    private const float ItemHeight = 70;

    private readonly Element _input;
    private readonly GameLabel _text;
    private List<string> _choices = [];
    private int _index = -1;
    private Element? _popup;

    /// <summary>The panel's root, while it listens for presses beside the open list.</summary>
    private Element? _screen;

    public GameDropdown()
    {
        AddClass("game-dropdown");
        _input = this.Append("game-dropdown__input");
        _text = _input.Append(new GameLabel(), "game-dropdown__text");
        _input.Append(new Label("▼"), "game-dropdown__arrow");
        On<Click>(Toggle);
        On<Detached>(_ => ClosePopup());
    }

    /// <summary>The new index, after the player chose another text or <see cref="index"/> was set.</summary>
    public event Action<int>? OnValueChanged;

    /// <summary>A shorter list moves the index to its last choice, without an event.</summary>
    public IReadOnlyList<string> choices
    {
        get => _choices;
        set
        {
            ClosePopup();
            _choices = [.. value];
            SetIndexWithoutNotify(Math.Min(_index, _choices.Count - 1));
        }
    }

    public int index
    {
        get => _index;
        set
        {
            if (value != _index)
            {
                SetIndexWithoutNotify(value);
                OnValueChanged?.Invoke(value);
            }
        }
    }

    /// <summary>The chosen text; empty while the index is out of range.</summary>
    public string value => _choices.ElementAtOrDefault(_index) ?? "";

    public void SetIndexWithoutNotify(int newIndex)
    {
        _index = newIndex;
        _text.text = value;
    }

    /// <summary>A text that is not among the choices changes nothing.</summary>
    public void SetValueWithoutNotify(string text)
    {
        if (_choices.IndexOf(text) is >= 0 and var found)
            SetIndexWithoutNotify(found);
    }

    private void Toggle(Click click)
    {
        click.Stop();
        if (_popup is not null)
            ClosePopup();
        else if (_choices.Count > 0 && Panel is not null)
            OpenPopup();
    }

    private void OpenPopup()
    {
        // The list is attached near the root, where no scroll view clips it.
        _screen = Panel!.Root;
        var root = this.SelfAndAncestors().LastOrDefault(above => above.HasClass("dialog-overlay")) ?? _screen;
        _popup = root.Append("game-dropdown__popup");
        AnswersEscape = true;
        Place(_popup, root);
        var list = _popup.Append(new ScrollView(), "game-dropdown__scroll");
        for (var i = 0; i < _choices.Count; i++)
            AddChoice(list, i);
        _screen.On<PointerDown>(CloseIfOutside, trickles: true);
        _screen.On<WheelTurned>(CloseIfOutside, trickles: true);
        // No event tells an element that an ancestor was hidden.
        _popup.Every(ViewTools.TickInterval, CloseIfHidden);
    }

    private void Place(Element popup, Element root)
    {
        var room = root == Panel!.Root ? SkiaSharp.SKRect.Create(Panel.Size.X, Panel.Size.Y) : root.WorldRect;
        var box = _input.WorldRect;
        var above = box.Top - room.Top;
        var below = room.Bottom - box.Bottom;
        var wanted = Math.Min(_choices.Count * ItemHeight, PopupMaxHeight);
        var opensUpwards = above > below && below < wanted;
        var maxHeight = Math.Min(opensUpwards ? above : below, PopupMaxHeight);

        popup.Style.Position = Position.Absolute;
        popup.Style.Left = box.Left - room.Left;
        popup.Style.Top = opensUpwards ? above - Math.Min(wanted, maxHeight) : box.Bottom - room.Top;
        popup.Style.MinWidth = box.Width;
        popup.Style.MaxHeight = maxHeight;
    }

    private void AddChoice(ScrollView list, int choice)
    {
        var item = list.Append("game-dropdown__item");
        item.SetClass("game-dropdown__item--selected", choice == _index);
        item.Append(new GameLabel(_choices[choice], localize: false), "game-dropdown__item-text");
        item.On<Click>(click =>
        {
            click.Stop();
            ClosePopup();
            index = choice;
        });
    }

    private void CloseIfOutside(PointerEvent pointer)
    {
        if (_popup is not null && !pointer.Target.IsInside(this) && !pointer.Target.IsInside(_popup))
            ClosePopup();
    }

    private void CloseIfHidden()
    {
        if (this.SelfAndAncestors().Any(above => !above.IsDisplayed))
            ClosePopup();
    }

    private void ClosePopup()
    {
        _screen?.Off<PointerDown>(CloseIfOutside, trickles: true);
        _screen?.Off<WheelTurned>(CloseIfOutside, trickles: true);
        _screen = null;
        _popup?.Remove();
        _popup = null;
        AnswersEscape = false;
    }
}
