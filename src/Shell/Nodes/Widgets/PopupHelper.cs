namespace Kiv;

using System.Numerics;
using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>
/// A panel that grows from the centre or slides in from an edge, over a tinted mask, while its comparison holds. A click
/// on the mask only asks the page to close it.
/// </summary>
public class PopupHelper : CompareHelper
{
    /// <summary>Where a popup comes from.</summary>
    public enum Direction
    {
        Center,
        Top,
        Bottom,
        Left,
        Right,
    }

    private Vector2 _room;
    private Tween? _tween;

    public Colour maskColor = Colour.Black.WithAlpha(0.5f);
    public Direction direction;

    /// <summary>Real seconds that showing and hiding take.</summary>
    public float waitTime = 0.5f;
    public EaseType easeType;

    /// <summary>The scale from which a centred panel grows. From above 0 it also fades in.</summary>
    public float startScale;
    public SoundClip? showClip;
    public SoundType showSoundType;
    public SoundClip? hideClip;
    public SoundType hideSoundType;

    /// <summary>The panel.</summary>
    public SceneObject? Container;

    /// <summary>The popup moves to the end of its children whenever it appears, so that it covers them.</summary>
    public SceneObject? Parent;

    /// <summary>The panel stretches along its edge.</summary>
    public bool full;
    public bool mask = true;
    public bool maskClose = true;

    /// <summary>Clicks on the panel reach the mask.</summary>
    public bool containerClose;

    /// <summary>Switched off while a centred panel grows or shrinks.</summary>
    public List<ScrollArea> ScrollRects = [];

    public bool isShow { get; private set; }
    public Vector3 showPosition { get; private set; }
    public Vector3 hidePosition { get; private set; }

    public override IEnumerable<NodeAction> Actions => mask && maskClose ? [UIEvent.Close] : [];

    /// <summary>From the centre towards the popup's edge.</summary>
    private Vector2 Outwards =>
        direction switch
        {
            Direction.Top => Vector2.UnitY,
            Direction.Bottom => -Vector2.UnitY,
            Direction.Left => -Vector2.UnitX,
            Direction.Right => Vector2.UnitX,
            _ => Vector2.Zero,
        };

    public override void Show()
    {
        SetChildData(data);
        if (isShow)
            return;
        isShow = true;
        TakePresses();
        PlaySound(showSoundType, showClip);
        SceneObject.Active = true;
        if (Parent is not null)
            SceneObject.SetParent(Parent);
        if (_room.X == 0)
            RefreshWidthHeight(OwnRect.Width, OwnRect.Height);
        Play();
    }

    public override void Hide()
    {
        if (!isShow)
            return;
        isShow = false;
        TakePresses();
        PlaySound(hideSoundType, hideClip);
        Play();
    }

    public void Close()
    {
        if (isShow)
            Emit(UIEvent.Close);
    }

    /// <summary>Works out where the panel stands in a room of this size. A styled panel gets its place from the layout.</summary>
    public void RefreshWidthHeight(float width, float height)
    {
        _room = new(width, height);
        if (Container?.Get<StyledBox>() is not null || Container?.Get<RectNode>() is not { } panel)
            return;
        if (full && Outwards.Y != 0)
            panel.Width = width;
        if (full && Outwards.X != 0)
            panel.Height = height;
        showPosition = new(Outwards * (_room - panel.Size) / 2, 0);
        hidePosition = new(Outwards * (_room + panel.Size) / 2, 0);
        Container.LocalPosition = isShow ? showPosition : hidePosition;
    }

    protected override void WhenCreated()
    {
        if (!containerClose)
            Container?.GetOrAdd<Button>().ShowsState = false;
        Container?.Active = true;
        if (!mask)
            return;
        SceneObject.GetOrAdd<Image>().Colour = Colour.Clear;
        if (!maskClose)
            return;
        var button = SceneObject.GetOrAdd<Button>();
        button.ShowsState = false;
        button.clicked.Add(Close);
    }

    protected override void WhenStarted()
    {
        if (!isShow && _tween is null)
            SceneObject.Active = false;
    }

    private void Play()
    {
        _tween?.Stop();
        var from = isShow ? 0 : 1;
        if (Stage.Clock.Scale == 0 || waitTime <= 0)
        {
            ShowProgress(1 - from);
            Arrive();
            return;
        }
        ShowProgress(from);
        AllowScrolling(direction != Direction.Center);
        _tween = Tweens.Play(
            SceneObject,
            new()
            {
                From = from,
                To = 1 - from,
                Seconds = waitTime,
                Ease = easeType,
                InRealTime = true,
                Step = ShowProgress,
                Ended = Arrive,
            }
        );
    }

    private void Arrive()
    {
        _tween = null;
        AllowScrolling(true);
        if (isShow)
            SetChildData(data);
        else
            SceneObject.Active = false;
    }

    /// <summary>
    /// While the popup leaves, a press is meant for what lies below: the player sees it already. Only after a click, one on the
    /// panel may be the second half of a double click.
    /// </summary>
    private void TakePresses()
    {
        if (mask)
            SceneObject.GetOrAdd<Image>().TakesPointer = isShow ? TakesPointer.Always : TakesPointer.Never;
        Container?.Get<RectNode>()?.LetsPressesThrough = !isShow && !Overlays.HasJustBeenClicked;
    }

    private void AllowScrolling(bool allowed)
    {
        foreach (var area in ScrollRects)
            area.IsEnabled = allowed;
    }

    /// <summary>0 is hidden, 1 is shown.</summary>
    private void ShowProgress(float progress)
    {
        progress = Math.Clamp(progress, 0, 1);
        if (mask)
            SceneObject.GetOrAdd<Image>().Colour = Colour.Lerp(Colour.Clear, maskColor, progress);
        if (Container is null)
            return;
        if (direction == Direction.Center)
        {
            Container.LocalScale = new(float.Lerp(startScale, 1, progress));
            if (startScale > 0)
                Container.GetOrAdd<Fade>().Alpha = progress;
        }
        else if (Container.Get<StyledBox>() is { } box)
        {
            box.Shift(Outwards * (1 - progress));
        }
        else
        {
            Container.LocalPosition = Vector3.Lerp(hidePosition, showPosition, progress);
        }
    }
}

/// <summary>A popup that asks a question. Its buttons are wired to the two answers.</summary>
public class ModalHelper : PopupHelper
{
    public override IEnumerable<NodeAction> Actions => [.. base.Actions, UIEvent.Confirm, UIEvent.Cancel];

    public void Confirm() => Emit(UIEvent.Confirm);

    public void Cancel() => Emit(UIEvent.Cancel);
}
