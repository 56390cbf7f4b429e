/*
 * Checks that a player can leave the present screen by clicking alone. FindWayOut looks at the
 * screen, clicks the control that RankAsExit and the earlier tries make the best, and repeats this
 * until the start button, the title or the end of the program is reached. After MostTries rounds
 * it fails the run.
 */
namespace Hexmarch.Tests.Monkeys;

using Hexmarch.Engine;

// Every screen has a way out: with the pointer alone, a player gets back to the home screen or the title.
public sealed partial class Monkey
{
    private const int MostTries = 120;

    /// <summary>The names and texts of controls that a player who wants to leave tries first, the likeliest first.</summary>
    private static readonly string[] ExitWords =
    [
        "BATTLE_LEAVE",
        "退出编辑标题",
        "EDITOR_DISCARD",
        "GUIDE_END_TOUR",
        "BTN_CONFIRM",
        "放弃确认标题",
        "btn-close-icon",
        "page-back-icon",
        "BATTLE_PAUSE",
        "BATTLE_MENU",
        "BTN_CANCEL",
        "取消排队",
        "CASTLE_BACK",
    ];

    private void FindWayOut()
    {
        _game.Resize(1280, 720);
        Dictionary<string, int> tried = [];
        for (var tries = 0; tries < MostTries; tries++)
        {
            var sight = Look();
            if (App.ExitCode is not null || sight.CanPress("main-start") || IsAtTitle(sight))
                return;
            var exit = sight
                .Controls.Where(sight.CanPress)
                .Select(control => (Control: control, Rank: RankAsExit(sight, control)))
                .Select(one => (one.Control, one.Rank, Key: $"{sight.Place} {Sight.KindOf(one.Control)} {one.Rank}"))
                .OrderBy(one => one.Rank + 4 * tried.GetValueOrDefault(one.Key))
                .FirstOrDefault();
            Diary.Add($"on the way out: {exit.Key ?? "nothing to press"}");
            if (exit.Key is not null)
            {
                tried[exit.Key] = tried.GetValueOrDefault(exit.Key) + 1;
                _game.Click(Sight.MiddleOf(exit.Control));
            }
            _game.IsRealTime = _outing.IsOnline;
            _game.Play(0.5f);
        }
        _game.Fail("there is no way out");
    }

    private bool IsAtTitle(Sight sight) => sight.Place == "Login" && _game.Shows("LOGIN_PLAY");

    private static int RankAsExit(Sight sight, ScreenItem control)
    {
        var words = sight.WordsOn(control).ToHashSet();
        var rank = Array.FindIndex(ExitWords, word => words.Contains(GameDriver.Local(word)));
        // The best of the control's words counts. Without any, the rank is 2 * 13 = 26.
        return rank < 0 ? 2 * ExitWords.Length : rank;
    }
}
