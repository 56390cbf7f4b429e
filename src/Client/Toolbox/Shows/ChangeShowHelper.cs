namespace Game.Scripts.Helper;

using Hexmarch.Engine;
using Kiv;

/// <summary>
/// Shows one change of a counter. An image flies there from the cell that its value names as "x,y", if any; then the
/// amount plays, and the item returns to its pool.
/// </summary>
public class ChangeShowHelper : NodeHelper, AnimationHelper.Notice
{
    public enum Status
    {
        None,
        Image,
        Value,
        End,
    }

    /// <summary>The main camera when it is not set.</summary>
    public Camera? camera;

    /// <summary>The counter.</summary>
    public SceneObject? end;

    /// <summary>The flight.</summary>
    public SimpleAnimationHelper? anim;

    /// <summary>Plays the flight and whatever goes with it.</summary>
    public AnimationManagerHelper? manager;
    public AnimationEffect? endEffect;
    public ChangeItemHelper? helper;
    public SceneObject? image;
    public AnimationHelper? value;

    public Status status { get; private set; }

    public override BindDataType bindDataType => BindDataType.String;

    public override void BindData(string cell)
    {
        if (end is not null)
            SceneObject.Position = end.Position;
        SceneObject.Active = true;
        if (cell == "" || anim is null || (camera ?? Camera.Main) is not { } view)
        {
            PlayValue();
            return;
        }
        status = Status.Image;
        anim.SetNotice(this);
        anim.start = PositionHelper.ScreenPointOf(cell, view);
        anim.end = SceneObject.Position;
        if (manager is null)
            anim.Forward();
        else
            manager.Forward();
    }

    public void OnStart(string key) => image?.Active = status == Status.Image;

    public void OnEnd(string key)
    {
        if (status == Status.Image)
        {
            endEffect?.Play();
            PlayValue();
        }
        else if (status == Status.Value)
        {
            Finish();
        }
    }

    private void PlayValue()
    {
        status = Status.Value;
        image?.Active = false;
        if (value is null)
        {
            Finish();
            return;
        }
        value.SetNotice(this);
        value.SceneObject.Active = true;
        value.Forward();
    }

    private void Finish()
    {
        status = Status.End;
        SceneObject.Active = false;
        value?.SceneObject.Active = false;
        helper?.OnRecovery();
    }
}
