namespace project.game.page;

using Game.Managers;
using Hexmarch;
using Kiv;

/// <summary>
/// Asks a player who has no name yet for one: from home, and when other players are about to see it, before rooms, friends and ranked
/// matches. A suggestion stands there, so one press goes on.
/// </summary>
public sealed class PlayerName : MenuPart
{
    [StateKey]
    private const string NAME_SHOW = "nameShow",
        NEW_NAME = "newName";

    [EventKey]
    private const string CHOOSE_NAME = "chooseName";

    private Action? _goOn;

    public PlayerName(Menu menu)
        : base(menu)
    {
        Page.OnClick(CHOOSE_NAME, () => Before(() => { }));
        Page.OnChange(CHOOSE_NAME, (string name) => Set(NEW_NAME, name));
        Page.OnEvent(CHOOSE_NAME, UIEvent.Refresh, Suggest);
        Page.OnEvent(CHOOSE_NAME, UIEvent.Confirm, Save);
        Page.OnEvent(CHOOSE_NAME, UIEvent.Close, () => Set(NAME_SHOW, false));
    }

    /// <summary>Goes on at once, or once the player has a name. Whoever closes the question stays where he is.</summary>
    public void Before(Action goOn)
    {
        if (!GameSingleManager.single.NeedsName())
        {
            goOn();
            return;
        }
        _goOn = goOn;
        State[NAME_SHOW] = true;
        Suggest();
    }

    private void Suggest()
    {
        var first = Texts.Translate("NAME_FIRST_WORDS").Split(' ');
        var last = Texts.Translate("NAME_LAST_WORDS").Split(' ');
        Set(NEW_NAME, Texts.Translate("NAME_PATTERN", Pick(first), Pick(last)));
    }

    private static string Pick(string[] words) => words[Random.Shared.Next(words.Length)];

    private void Save()
    {
        if (State[NEW_NAME].Text.Trim() is not { Length: > 0 } name)
            return;
        // If the backend is away now, the next login sends it again.
        GameSingleManager.single.SaveUserName(name, callback: null);
        Set(NAME_SHOW, false);
        _goOn?.Invoke();
    }
}
