namespace project.game.component;

using Game.Defines;
using global::Core.Defines;
using Hexmarch;
using Hexmarch.Engine;
using Kiv;

/// <summary>
/// A part of the HUD: a panel, or what the player does on the map itself. It is made anew for each match, declares the
/// keys that its template names, binds its own controls, and sends the commands that they stand for.
/// </summary>
public abstract class HudPart(HandleComponent hud)
{
    private const double DoubleClickSeconds = 0.5;

    private string _clickedPlace = "";
    private double _clickedAt;
    private double _renewedAt = double.MinValue;

    protected HandleComponent Hud { get; } = hud;
    protected BasePage Page => Hud.Page;

    /// <summary>What the HUD's templates show.</summary>
    protected Json State => Hud.state;

    protected static GameCoreManager Tables => GameCoreManager.single;

    /// <summary>What a lesson has asked for, or the player has only tried out there, is not kept for later battles.</summary>
    protected static bool KeepsChoices => Tables.MapType != MapType.Single;

    /// <summary>The offer has only just changed. A click there was meant for something that has gone.</summary>
    protected bool IsOfferNew => Stage.Clock.RealTime - _renewedAt < DoubleClickSeconds;

    /// <summary>The match can be read and the map can be asked.</summary>
    protected internal virtual void OnMatchReady() { }

    /// <summary>The player's level, gold or score has changed, or what else the match reports of the player.</summary>
    protected internal virtual void OnPlayerInfo() { }

    /// <summary>
    /// The match has been played again after the connection was cut. Commands that were in flight then may never be
    /// answered.
    /// </summary>
    protected internal virtual void OnCaughtUp() { }

    /// <summary>For a panel over the map: the player is done with it, or another one opens.</summary>
    protected internal virtual void Close() { }

    /// <summary>Makes room for a panel that opens.</summary>
    protected void CloseOthers()
    {
        foreach (var part in Hud.Parts)
        {
            if (part != this)
                part.Close();
        }
    }

    /// <summary>Changes one member of the state and shows it.</summary>
    protected void Set(string key, Json value)
    {
        State[key] = value;
        Page.RefreshUI();
    }

    /// <summary>Shows other things in the places of what was on offer.</summary>
    protected void RenewOffer(string key, Json offer)
    {
        _renewedAt = Stage.Clock.RealTime;
        Set(key, offer);
    }

    /// <summary>
    /// The second half of a double click does nothing: the place that was clicked may offer something else by now.
    /// </summary>
    /// <param name="place">names the button, wherever it appears again</param>
    protected void Once(string place, Action action)
    {
        var now = Stage.Clock.RealTime;
        var isRepeated = place == _clickedPlace && now - _clickedAt < DoubleClickSeconds;
        if (isRepeated)
            return;
        _clickedPlace = place;
        _clickedAt = now;
        action();
    }

    /// <summary>Reads what stays the same all through a match.</summary>
    protected void ReadOnce(string key, Action<Action<Json>> read)
    {
        if (!State.Has(key))
            read(value => State[key] = value);
    }

    /// <summary>The page serves the next scene too, so answers that come late must not reach it.</summary>
    protected Action<T> WhileAlive<T>(Action<T> handler) => Hud.WhileAlive(handler);

    /// <summary>The answer to a command. A refusal has been told to the player already.</summary>
    protected Action<bool> OnSuccess(Action handler) =>
        WhileAlive<bool>(worked =>
        {
            if (worked)
                handler();
        });

    /// <summary>The answer to a command whose outcome shows on the map.</summary>
    protected static void Ignore(bool worked) { }

    /// <summary>A building's cell as commands carry it.</summary>
    protected static byte[] Cell(Json text) => MathTools.ToVector2Byte(text.Text);

    protected static byte[] Cell(object? cell) => MathTools.ToVector2Byte((Vector2Int)cell!);

    protected static void Play(SoundType sound) => GameCenter.single?.PlayEFF(sound);
}
