/*
 * Chooses and gives the random inputs of a run. GiveInput draws one kind of input by weight, the
 * methods below it turn that into pointer, wheel, key or window events, and Note writes what they
 * did into the diary. ClickControl also counts its presses in _presses, which steers later clicks
 * towards controls that were used less. The choices are drawn from _random, so one more or one
 * fewer draw anywhere changes the rest of the run for a given seed.
 */
namespace Hexmarch.Tests.Monkeys;

using System.Numerics;
using Hexmarch.Engine;

// The inputs, and how likely each is.
public sealed partial class Monkey
{
    /// <summary>A control that has led to another scene counts as pressed so often, or no visit would last.</summary>
    private const int CostOfLeaving = 4;

    private static readonly Key[] AllKeys = Enum.GetValues<Key>();
    private static readonly Key[] CommonKeys =
    [
        Key.Escape,
        Key.Enter,
        Key.Tab,
        Key.Backspace,
        Key.Delete,
        Key.Space,
        Key.P,
        Key.W,
        Key.A,
        Key.S,
        Key.D,
    ];
    private static readonly Key[] Shortcuts = [Key.A, Key.C, Key.V, Key.X, Key.Z, Key.Y, Key.S];
    /// <summary>
    /// 1280x720 stands here twice, so it is drawn twice as often as any other size.
    /// </summary>
    private static readonly Vector2Int[] WindowSizes =
    [
        new(1280, 720),
        new(1280, 720),
        new(1920, 1080),
        new(1024, 768),
        new(800, 600),
        new(2100, 900),
        new(720, 1100),
        new(320, 200),
    ];

    private static readonly string[] Texts =
    [
        "a",
        "Ada",
        "新的地图",
        "0",
        "7",
        "-1",
        "2.5",
        "123456",
        "99999999999999999999",
        "1e99",
        "NaN",
        " ",
        "ada@example.org",
        "{0} {",
        "<b>bold</color>",
        "\"'; --",
        "../../x",
        "%s\\",
        "😀é\u0301",
        "BTN_CONFIRM",
        new('W', 300),
    ];

    /// <summary>
    /// Presses by place and kind of control, with the same key that ClickControl groups by. It
    /// lasts as long as the monkey, also across restarts.
    /// </summary>
    private readonly Dictionary<string, int> _presses = [];

    private bool HasMap => _game.Scene is "Single" or "Record" or "Create" or "Castle";

    private void GiveInput(Sight sight)
    {
        var isOnMap = HasMap && sight.IsSceneUncovered;
        (int Weight, Action Give)[] inputs =
        [
            (isOnMap ? 35 : 70, () => ClickControl(sight)),
            (isOnMap ? 15 : 3, () => Click(AnyPoint(), AnyButton())),
            (isOnMap ? 20 : 2, () => Drag(AnyPoint(), AnyButton())),
            (isOnMap ? 10 : 4, () => Drag(AnyControl(sight), MouseButton.Left)),
            (5, () => TurnWheel(isOnMap ? AnyPoint() : AnyControl(sight))),
            (6, PressKey),
            (1, TypeText),
            (isOnMap ? 6 : 2, Wait),
            (1, ResizeWindow),
        ];
        _random.ByWeight(inputs, input => input.Weight).First().Give();
        // Mostly until a dialog has opened, but sometimes the next input comes in the middle of that.
        if (_random.Chance(80))
            _game.Play(isOnMap ? 0.1f : 0.3f);
    }

    /// <summary>Prefers what it has pressed least.</summary>
    private void ClickControl(Sight sight)
    {
        var kinds = sight.Controls.GroupBy(control => $"{sight.Place} {Sight.KindOf(control)}");
        // The root keeps long lists from crowding out the rest: nine controls of a kind weigh
        // three times as much as one, not nine times. If the control drawn from a kind cannot be
        // pressed, the next kind gets its turn.
        foreach (var kind in _random.ByWeight(kinds, kind => Novelty(kind.Key) * Math.Sqrt(kind.Count())))
        {
            var control = _random.OneOf([.. kind]);
            if (!sight.CanPress(control))
                continue;
            var scene = _game.Scene;
            Note($"{Sight.KindOf(control)} ");
            Click(PointOn(control), MouseButton.Left);
            if (Sight.IsField(control))
                TypeText();
            // The scene was read before the click, because the click itself may already have
            // changed it. A pending change of page or the end of the program counts as leaving
            // too.
            var hasLeft = _game.Scene != scene || Kiv.History.wait || App.ExitCode is not null;
            _presses[kind.Key] = _presses.GetValueOrDefault(kind.Key) + (hasLeft ? CostOfLeaving : 1);
            return;
        }
        Wait();
    }

    /// <summary>
    /// Falls with the square of the presses: 1 for a new kind, 1/4 after one press, 1/25 after one
    /// that led to another scene.
    /// </summary>
    private double Novelty(string kind) => Math.Pow(1 + _presses.GetValueOrDefault(kind), -2);

    private void Click(Vector2 point, MouseButton button)
    {
        var times = _random.Chance(6) ? 2 : 1;
        Note($"{times} {button} click at {point}");
        InputState.Move(point);
        for (var click = 0; click < times; click++)
        {
            InputState.Press(button);
            _game.Frames(1);
            // Now and then the button is held for longer, so that the click becomes a long press.
            if (_random.Chance(2))
                _game.Play(1);
            InputState.Release(button);
            _game.Frames(1);
        }
    }

    private void Drag(Vector2 from, MouseButton button)
    {
        const int StepsPerLeg = 3;
        Note($"{button} drag from {from}");
        InputState.Move(from);
        InputState.Press(button);
        _game.Frames(1);
        // After each leg there is a 25% chance of another, with the button still held.
        do
        {
            // One leg in ten may end outside the window. At 1280 pixels of width, x lies between
            // -200 and about 1590.
            var to = _random.Chance(90) ? AnyPoint() : AnyPixel() * 1.4f - new Vector2(200, 150);
            Note($" to {to}");
            for (var step = 1; step <= StepsPerLeg; step++)
                _game.MoveTo(Vector2.Lerp(from, to, step / (float)StepsPerLeg));
            from = to;
            if (_random.Chance(15))
                Interrupt();
        } while (_random.Chance(25));
        InputState.Release(button);
        _game.Frames(1);
    }

    /// <summary>Something else happens while a button is held.</summary>
    private void Interrupt()
    {
        Note(", meanwhile ");
        _random.OneOf(PressKey, Wait, Wait, LoseFocus, () => Click(AnyPoint(), MouseButton.Right))();
    }

    private void LoseFocus()
    {
        Note("the focus is lost");
        InputState.LetGo();
    }

    private void TurnWheel(Vector2 point)
    {
        // The upper bound is exclusive, so this gives -6 to 6, and 0 is possible.
        var notches = _random.Next(-6, 7);
        Note($"wheel {notches} at {point}");
        InputState.Move(point);
        _game.Scroll(notches);
    }

    private void PressKey()
    {
        var withControl = _random.Chance(20);
        // Without Ctrl, one of the two lists is drawn first and then a key from it. The few common
        // keys thus get at least half of the presses.
        var key = _random.OneOf(withControl ? Shortcuts : _random.OneOf(CommonKeys, AllKeys));
        Note(withControl ? $"key Ctrl+{key}" : $"key {key}");
        if (withControl)
            InputState.Press(Key.LeftControl);
        _game.Press(key, heldSeconds: _random.Next(1, 6) / 60f);
        // Released also if it was not pressed here, so no Ctrl is left held for the next input.
        InputState.Release(Key.LeftControl);
    }

    private void TypeText()
    {
        var text = _random.OneOf(Texts);
        Note($" type {text}");
        _game.Type(text);
    }

    private void Wait()
    {
        var seconds = _game.IsRealTime ? 1 : _random.OneOf(0.5f, 1, 1, 3, HasMap ? 8 : 1);
        Note($"wait {seconds} s");
        _game.Play(seconds);
    }

    private void ResizeWindow()
    {
        var size = _random.OneOf(WindowSizes);
        Note($"window {size.X}x{size.Y}");
        _game.Resize(size.X, size.Y);
    }

    private MouseButton AnyButton() =>
        _random.Chance(85) ? MouseButton.Left : _random.OneOf(MouseButton.Right, MouseButton.Middle);

    private Vector2 AnyPixel() => new(_random.Next(GameWindow.Size.X), _random.Next(GameWindow.Size.Y));

    /// <summary>In a battle mostly a building, and rather an own one: random pixels would never give an order.</summary>
    private Vector2 AnyPoint()
    {
        if (_game.Scene != "Single" || _game.View is null || _random.Chance(25))
            return (AnyPixel() + AnyPixel()) / 2;
        var buildings = _random.Chance(50) ? _game.OwnBuildings : _game.Buildings;
        var places = buildings
            .Select(_game.PlaceOf)
            .Where(place => ScreenContent.Window.Contains(place.X, place.Y))
            .ToList();
        if (places.Count > 0)
            return Vector2.Round(_random.OneOf(places));
        // It would take the monkey too long to find its buildings again.
        if (buildings.Count > 0)
            _game.View.FreeCamera.SetPosition(buildings[0].GetPosition() with { Y = 0 });
        // This input still goes to a random pixel. The moved camera helps the next ones.
        return AnyPixel();
    }

    /// <summary>
    /// Equal weights make this a plain shuffle, of which the first control that can be pressed is
    /// taken. If there is none, any pixel will do.
    /// </summary>
    private Vector2 AnyControl(Sight sight) =>
        _random.ByWeight(sight.Controls, _ => 1).FirstOrDefault(sight.CanPress) is { } control
            ? PointOn(control)
            : AnyPixel();

    /// <summary>Not always the middle: sliders and time bars have other places.</summary>
    private Vector2 PointOn(ScreenItem control)
    {
        // In 30% of the cases the point moves sideways by up to half the width: on a control 200
        // wide, up to 100 to either side.
        var aside = _random.Chance(70) ? 0 : (_random.NextSingle() - 0.5f) * control.Bounds.Width;
        return Vector2.Round(Sight.MiddleOf(control) + new Vector2(aside, 0));
    }

    /// <summary>
    /// Adds to the last line of the diary, so the caller must have begun one; on an empty diary
    /// this throws.
    /// </summary>
    private void Note(string text) => Diary[^1] += text;
}
