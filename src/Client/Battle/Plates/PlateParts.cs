namespace Game.Scripts.Panel;

using System.Globalization;
using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>A ring or a bar that fills over a stretch of game time.</summary>
internal struct GameTimer
{
    private long _start,
        _length;

    public bool IsRunning { get; private set; }

    public void Start(long start, long length, Image? fill)
    {
        _start = start;
        _length = length;
        IsRunning = true;
        Step(fill);
    }

    public void Stop() => IsRunning = false;

    /// <summary>A stretch without length is over at once.</summary>
    public void Step(Image? fill)
    {
        if (!IsRunning)
            return;
        var part = _length > 0 ? (BigGameService.single.Clock.TimerTime - _start) / _length : 1;
        IsRunning = part < 1;
        // In steps of about a pixel: a plate that does not change is not painted anew.
        fill?.FillAmount = (float)Math.Round(part * 100) / 100;
    }
}

/// <summary>A row of small signs, one for each kind of buff.</summary>
public class BuffSigns : Component
{
    /// <summary>Each is the child of a disc, which is shown or hidden with it.</summary>
    public List<Image> signs = [];

    [Saved(Shared = true)]
    public List<KeyedPicture> pictures = [];

    public void Set(string[] types)
    {
        SceneObject.Active = types.Length > 0;
        for (var i = 0; i < signs.Count; i++)
        {
            var type = types.ElementAtOrDefault(i);
            var picture = pictures.Find(one => one.key == type);
            var disc = signs[i].SceneObject.Parent!;
            disc.Active = picture is not null;
            signs[i].Sprite = picture?.sprite;
            signs[i].Colour = picture?.colour ?? Colour.White;
        }
    }
}

/// <summary>A line of text on a box that is as wide as the text. It can hide itself after a while.</summary>
public class PlateLabel : CanvasPart
{
    /// <summary>Pixels between a flashed label and the window's edge.</summary>
    private const float Margin = 16;

    /// <summary>The height that clears the number from below, in canvas units.</summary>
    private const float BelowPlate = -50;

    private Vector2? _home;

    public Text text = null!;

    /// <summary>Room left and right of the text, together.</summary>
    public float padding = 20;

    /// <summary>The empty text hides the label.</summary>
    public void Set(string content)
    {
        CancelCalls(nameof(Hide));
        SceneObject.Active = content.Length > 0;
        if (content == text.Content)
            return;
        text.Content = content;
        Rect.Width = text.PreferredWidth + padding;
    }

    /// <param name="isVital">false hides it where it would cover another plate or be covered itself</param>
    public void Flash(string content, float seconds, SidePanel owner, bool isVital)
    {
        Set(content);
        if (!FindClearPlace(owner) && !isVital)
        {
            Hide();
            return;
        }
        CallLater(nameof(Hide), Hide, seconds);
    }

    public void Hide() => Set("");

    /// <summary>
    /// Moves the label a little aside, or above or below its plate, to where it can be read and covers no other. False when there is no
    /// such place.
    /// </summary>
    private bool FindClearPlace(SidePanel owner)
    {
        var home = _home ??= Rect.AnchoredPosition;
        Rect.AnchoredPosition = home;
        var lowerLeft = Rect.WorldPoint(Vector2.Zero);
        var size = Rect.WorldPoint(Vector2.One) - lowerLeft;
        if (size.X <= 0)
            return false;
        var unit = size.X / Rect.Width;
        // Farther away it would seem to belong to a neighbour, unless the window's edge leaves no choice.
        var aside = size.X / 4;
        var toTheEdge =
            Math.Clamp(lowerLeft.X, Margin, Math.Max(Margin, GameWindow.Size.X - Margin - size.X)) - lowerLeft.X;
        var steps = new List<Vector2>();
        foreach (var rise in (ReadOnlySpan<float>)[0, BelowPlate - home.Y])
        {
            foreach (var shift in (ReadOnlySpan<float>)[0, aside, -aside, Math.Clamp(toTheEdge, -2 * aside, 2 * aside)])
                steps.Add(new(shift, rise * unit));
        }
        var step = ScreenRoom.FindStep(lowerLeft, size, steps.ToArray(), owner, out var isClear);
        Rect.AnchoredPosition = home + step / unit;
        return isClear;
    }
}

internal static class Plates
{
    public static Texture? Icon(string kind, string key) =>
        key.Length > 0 ? Resources.Load<Texture>($"icons/{kind}/{key}.svg") : null;

    public static void SetNumber(this Text text, int number) =>
        text.Content = number.ToString(CultureInfo.InvariantCulture);

    /// <summary>"Defence +20% · Troops 60" from a list of {"key", "value"}.</summary>
    public static string Describe(Json values) =>
        string.Join(
            "  ·  ",
            values.Select(entry => $"{Texts.Translate($"PLATE_{entry["key"].Text}")} {TextOf(entry)}")
        );

    /// <summary>A figure as the player reads it: "+20%", "1.5s", "60".</summary>
    public static string TextOf(Json entry) =>
        entry["key"].Text == "defense" ? $"{entry["value"].Int:+0;-0}%" : entry["value"].Text;
}
