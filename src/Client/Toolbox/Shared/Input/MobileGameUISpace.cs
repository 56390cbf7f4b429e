/*
 * Turns sticks, keys and the mouse into enter, move and exit calls. EachFrame gets an offset for
 * each enabled stick, or null when it is released, and steps a Rocker with it; the Rocker
 * remembers whether it is held and so knows when to call enter and exit. The calls land in virtual
 * methods, of which the left and right ones forward to the receiver given to SetControl. EndPlay
 * releases all three sticks.
 */
namespace Kiv;

using System.Numerics;
using Hexmarch.Engine;

/// <summary>What the left and the right stick steer. Angles are degrees: 0 is up, 90 is right.</summary>
public interface MobilePlayerControl
{
    /// <summary>
    /// The calls form a bracket: one enter, a move for each step while the stick is held, the first
    /// included, then one exit.
    /// </summary>
    void LeftRockerEnter();
    void LeftRocker(float angle, float h, float v);
    void LeftRockerExit();
    void RightRockerEnter();
    void RightRocker(float angle, float h, float v);
    void RightRockerExit();
}

/// <summary>
/// The root of a scene that is steered by sticks on the screen. Without fingers, WASD is the left stick, and the mouse
/// with a held button is the right one.
/// </summary>
public class MobileGameUISpace : ScreenUISpace
{
    public bool leftRocker,
        rightRocker,
        screenRocker;

    /// <summary>Presses are reported through <see cref="ScreenTouch"/>.</summary>
    public bool screenTouch;

    private readonly Rocker _left,
        _right,
        _screen;
    private MobilePlayerControl? _control;

    public MobileGameUISpace()
    {
        // These delegates point at virtual methods, so a subclass's overrides are what the sticks
        // call.
        _left = new(LeftRockerEnter, LeftRocker, LeftRockerExit);
        _right = new(RightRockerEnter, RightRocker, RightRockerExit);
        _screen = new(ScreenRockerEnter, ScreenRocker, ScreenRockerExit);
    }

    /// <summary>
    /// Atan2 takes h first, which puts 0 at the top: (1, 0) gives 90. Adding 360 before the
    /// remainder lifts negative results, so (-1, 0) gives 270 instead of -90.
    /// </summary>
    public static float GetAngle(float h, float v) => (float.RadiansToDegrees(MathF.Atan2(h, v)) + 360) % 360;

    public void SetControl(MobilePlayerControl? receiver) => _control = receiver;

    public override void EndPlay()
    {
        base.EndPlay();
        // Null makes a held stick call its exit, so the receiver is not left steering; one that is
        // not held calls nothing.
        foreach (var rocker in new[] { _left, _right, _screen })
            rocker.Step(null);
    }

    public virtual void LeftRockerEnter() => _control?.LeftRockerEnter();

    public virtual void LeftRocker(float angle, float h, float v) => _control?.LeftRocker(angle, h, v);

    public virtual void LeftRockerExit() => _control?.LeftRockerExit();

    public virtual void RightRockerEnter() => _control?.RightRockerEnter();

    public virtual void RightRocker(float angle, float h, float v) => _control?.RightRocker(angle, h, v);

    public virtual void RightRockerExit() => _control?.RightRockerExit();

    public virtual void ScreenRockerEnter() { }

    public virtual void ScreenRocker(float angle, float h, float v) { }

    public virtual void ScreenRockerExit() { }

    public virtual void ScreenTouch(float x, float y) { }

    protected override void EachFrame()
    {
        // The keys are read only while SystemInput.lo is false.
        if (leftRocker && !disabled)
            _left.Step(SystemInput.lo ? new(SystemInput.lh, SystemInput.lv) : KeysAsStick());
        if (rightRocker && !disabled)
            _right.Step(SystemInput.ro ? new(SystemInput.rh, SystemInput.rv) : MouseAsStick());
        if (screenRocker && !disabled)
            _screen.Step(SystemInput.so ? new(SystemInput.sh, SystemInput.sv) : null);
        base.EachFrame();
        if (screenTouch && touchDown)
            ScreenTouch(SystemInput.cp.X, SystemInput.cp.Y);
    }

    private protected override bool MayEnterDrag => !_screen.IsHeld;

    private static Vector2? KeysAsStick()
    {
        // Diagonals are not normalised: W with D gives (1, 1). Of two opposite keys held together,
        // D and W win.
        var stick = new Vector2(Axis(Key.D, Key.A), Axis(Key.W, Key.S));
        return stick == Vector2.Zero ? null : stick;

        static int Axis(Key plus, Key minus)
        {
            if (Controls.Held(plus))
                return 1;
            if (Controls.Held(minus))
                return -1;
            return 0;
        }
    }

    private static Vector2? MouseAsStick()
    {
        var isHeld = Controls.Held(MouseButton.Left) || Controls.Held(MouseButton.Right);
        // Measures from the screen's centre in units of its half size: with a centre of (960,
        // 540), a pointer at (1440, 540) gives (0.5, 0).
        return isHeld && SystemInput.rUI == RUITypte.All
            ? Controls.MousePosition / SystemInput.screenCenter - Vector2.One
            : null;
    }

    private sealed class Rocker(Action enter, Action<float, float, float> move, Action exit)
    {
        public bool IsHeld { get; private set; }

        /// <param name="stick">null while it is released</param>
        public void Step(Vector2? stick)
        {
            if (stick.HasValue != IsHeld)
            {
                // Set before the callback, so code called from there already sees the new state. A
                // release calls exit without a last move.
                IsHeld = stick.HasValue;
                (IsHeld ? enter : exit)();
            }
            if (stick is { X: var h, Y: var v })
                move(GetAngle(h, v), h, v);
        }
    }
}
