namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;

// Pointer and keys. Points are pixels from the bottom left.
public sealed partial class GameDriver
{
    /// <summary>Dialogs and pages have opened or closed after this time.</summary>
    private const float SettleSeconds = 0.35f;
    private const int DragSteps = 12;

    /// <summary>
    /// Clicks what <see cref="Find"/> gives, once a player would have noticed it, and waits for what that opens or closes.
    /// </summary>
    public void Click(string text, Index? index = null)
    {
        // It may come up by itself.
        Find(text, index);
        RunUntil(() => !Overlays.IsSurprised, "a moment to look");
        Click(IsRealTime ? RestingPlaceOf(text, index) : PlaceOf(text, index));
        Settle();
    }

    public void Click(Vector2 point, MouseButton button = MouseButton.Left)
    {
        Press(point, button);
        Release(button);
    }

    /// <summary>The second click goes to the same place, whatever the first has opened there.</summary>
    public void DoubleClick(string text, Index? index = null)
    {
        var place = PlaceOf(text, index);
        Click(place);
        Click(place);
        Settle();
    }

    public void Settle() => Run(SettleSeconds);

    /// <summary>
    /// In real time a frame of a busy machine takes as long as a dialog that slides in, so a press could miss a button on
    /// its way.
    /// </summary>
    private Vector2 RestingPlaceOf(string text, Index? index)
    {
        const int LongestWay = 60;
        var place = PlaceOf(text, index);
        for (var frame = 0; frame < LongestWay; frame++)
        {
            var before = place;
            place = PlaceOf(text, index);
            if (Vector2.Distance(before, place) < 1)
                break;
        }
        return place;
    }

    public void MoveTo(Vector2 point)
    {
        InputState.Move(point);
        Frames(1);
    }

    public void Press(Vector2 point, MouseButton button = MouseButton.Left)
    {
        MoveTo(point);
        InputState.Press(button);
        Frames(2);
    }

    public void Release(MouseButton button = MouseButton.Left)
    {
        InputState.Release(button);
        Frames(2);
    }

    /// <summary>Presses at one point, moves in small steps as a hand does, and lets go at the other.</summary>
    public void Drag(Vector2 from, Vector2 to, MouseButton button = MouseButton.Left, Action? beforeRelease = null)
    {
        Press(from, button);
        for (var step = 1; step <= DragSteps; step++)
            MoveTo(Vector2.Lerp(from, to, step / (float)DragSteps));
        beforeRelease?.Invoke();
        Release(button);
    }

    public void Scroll(float notches)
    {
        InputState.Scroll(notches);
        Frames(1);
    }

    public void Press(Key key, float heldSeconds = FrameTime)
    {
        InputState.Press(key);
        Run(heldSeconds);
        InputState.Release(key);
        Frames(1);
    }

    /// <summary>Types into the field that has the focus.</summary>
    public void Type(string text)
    {
        InputState.Write(text);
        Frames(2);
    }

    /// <summary>Clicks the field of this name and types.</summary>
    public void TypeInto(string field, string text)
    {
        Click(field);
        Type(text);
    }

    /// <summary>Opens the drop-down of this name and picks an entry.</summary>
    public void Choose(string dropdown, string entry)
    {
        Click(dropdown);
        Click(entry);
    }

    /// <summary>At the title: closes the news of the version if they come up, and presses Play.</summary>
    public void PressPlay()
    {
        CloseNews();
        Click("play");
    }

    /// <summary>After an update the title shows the news once, half a second after it has opened.</summary>
    public void CloseNews()
    {
        WaitForScene("Login");
        Run(1);
        if (Shows("DIALOG_CHANGELOG_DETAIL"))
            Click("detail-close-btn");
    }
}
