namespace project.game.view;

using Game.Managers;
using Hexmarch.Engine;
using Hexmarch.Engine.Documents;
using project.core.view;

/// <summary>
/// Explains in a player's first matches what no lesson shows: each thing once, when it first matters. The battle page
/// calls <see cref="Update"/> in every frame.
/// </summary>
public sealed class FirstMatch
{
    private const string KeyPrefix = "match-";
    private const float ReadingSeconds = 10;

    /// <summary>A click before that was meant for something else.</summary>
    private const float GlanceSeconds = 1;

    private static readonly Note[] Notes =
    [
        new(
            "card",
            "HINT_MATCH_CARD",
            match => match.GetCardHand()?.PlayableCards,
            match => match.GetCardHand()!.HasPlayed
        ),
        new("shares", "HINT_MATCH_SHARES", match => match.GetProgressBar().HasLeader ? match.GetProgressBar() : null),
        new("speed-up", "HINT_MATCH_SPEED_UP", match => match.GetBuffBar()?.LatestBuff),
        new("level", "HINT_MATCH_LEVEL", match => match.GetLevelBar() is { Level: > 1 } bar ? bar.CurrentWrap : null),
    ];

    private readonly List<Note> _unread = Notes.Where(note => !Profile.IsGuideDone(KeyPrefix + note.Key)).ToList();
    private Note? _shown;

    /// <summary>How long each note was on screen, in seconds: what hides one for a while does not begin it anew.</summary>
    private readonly Dictionary<Note, float> _seen = [];

    /// <param name="Find">what the note points at, or null while it does not matter</param>
    /// <param name="IsUnderstood">ends the note early, as any click does. None stays for longer than it takes to read it</param>
    private sealed record Note(
        string Key,
        string TextKey,
        Func<BattleView, Element?> Find,
        Func<BattleView, bool>? IsUnderstood = null
    );

    private static GameSingleManager Profile => GameSingleManager.single;

    /// <summary>The keys under which the profile remembers the notes that a player has read.</summary>
    public static IEnumerable<string> Keys => Notes.Select(note => KeyPrefix + note.Key);

    /// <param name="isPlaying">false while the match is paused, covered or over</param>
    public void Update(bool isPlaying)
    {
        // A toast or a card's description may need the note's place.
        if (
            !isPlaying
            || BattleView.Instance is not { } match
            || Toast.IsShowing
            || match.GetCardHand() is { IsReading: true }
        )
        {
            PutAway();
            return;
        }
        if (_shown is null)
        {
            ShowNext(match);
            return;
        }
        var seen = _seen[_shown] += Stage.Clock.RealDelta;
        var isClosed = seen > GlanceSeconds && Controls.Pressed(MouseButton.Left);
        if (isClosed || seen > ReadingSeconds || _shown.IsUnderstood?.Invoke(match) == true)
            FinishShown();
    }

    private void ShowNext(BattleView match)
    {
        foreach (var note in _unread)
        {
            if (note.Find(match) is not { } target)
                continue;
            _shown = note;
            _seen.TryAdd(note, 0);
            GuideView.Tip(target, ViewTools.L(note.TextKey), FinishShown);
            return;
        }
    }

    private void FinishShown()
    {
        if (_shown is not { } note)
            return;
        _unread.Remove(note);
        Profile.SetGuideDone(KeyPrefix + note.Key);
        PutAway();
    }

    /// <summary>A note that was not read comes back later.</summary>
    private void PutAway()
    {
        if (_shown is null)
            return;
        _shown = null;
        GuideView.Hide();
    }
}
