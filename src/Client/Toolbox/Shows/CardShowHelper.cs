/*
 * Starts a flight when BindData receives a larger value than before. Show fills the child nodes
 * and sends the animation from the pointer to the slot; its notices then show the card at the
 * start and hide it at the end.
 */
namespace Game.Scripts.Helper;

using Hexmarch.Engine;
using Kiv;

/// <summary>A card that flies from the pointer to its slot whenever its value, a time stamp, grows.</summary>
public class CardShowHelper : NodeHelper, AnimationHelper.Notice
{
    private float _lastStamp;

    /// <summary>The slot.</summary>
    public SceneObject? end;
    public MultipleAnimationHelper? anim;
    public AnimationEffect? endEffect;

    public override BindDataType bindDataType => BindDataType.Float;

    public override void BindData(float value)
    {
        // Binding the same or an older stamp again does not replay the flight. The first must
        // exceed 0.
        if (value <= _lastStamp)
            return;
        _lastStamp = value;
        Show();
    }

    public void Show()
    {
        SetChildData(data);
        if (anim is null || end is null)
            return;
        // Set before Forward, so that OnStart can make the card visible.
        anim.SetNotice(this);
        anim.positionStart = new(SystemInput.cp, 0);
        anim.positionEnd = end.Position;
        anim.Forward();
    }

    public void OnStart(string key) => SceneObject.Active = true;

    public void OnEnd(string key)
    {
        SceneObject.Active = false;
        endEffect?.Play();
    }
}
