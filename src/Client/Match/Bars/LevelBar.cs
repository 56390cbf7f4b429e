namespace project.game.view;

using Game;
using Hexmarch.Engine.Documents;
using project.core.view;

/// <summary>The level of the cards that are dealt, and the time until the next. Only its wrap is put on screen. The pointer opens its note.</summary>
public sealed class LevelBar : Element
{
    private const int FlashMs = 500;

    private static readonly Keyframes Flash = new((0, 1), (0.3f, 1.5f), (0.6f, 0.9f), (1, 1));

    private readonly Element _icon;
    private readonly GameLabel _number;
    private readonly GameLabel _timerLabel;
    private int _lastLevel;

    public LevelBar()
    {
        CurrentWrap.Append(new GameLabel("CARD_CURRENT_LEVEL"), "cr-level-current-text");
        _icon = CurrentWrap.Append($"cr-level-current-icon {ClassOf(1)}");
        _number = _icon.Append(GameLabel.Plain("1"));
        _timerLabel = CurrentWrap.Append(new GameLabel(), "cr-level-current-timer");
        CurrentWrap.Append(new GameLabel("CARD_LEVEL_NOTE"), "cr-level-note");
        CurrentWrap.IgnorePointer();
        CurrentWrap.TakesPointer = true;
        TakesPointer = false;
    }

    public int Level => _lastLevel;

    public Element CurrentWrap { get; } = new() { Class = "cr-level-current-wrap" };

    public void Refresh()
    {
        var time = Global.gameTime;
        var level = ItemCardLevel.At(time);
        var seconds = ItemCardLevel.TimeToNext(time) / 1000;
        _timerLabel.text = level < ItemCardLevel.Highest ? $"{seconds / 60}:{seconds % 60:D2}" : "Max";
        if (level == _lastLevel)
            return;
        _icon.RemoveClass(ClassOf(Math.Max(1, _lastLevel)));
        _icon.AddClass(ClassOf(level));
        _number.text = $"{level}";
        if (_lastLevel > 0)
            Flash.Bounce(_icon, FlashMs);
        _lastLevel = level;
    }

    private static string ClassOf(int level) => $"cr-level-icon--{level}";
}
