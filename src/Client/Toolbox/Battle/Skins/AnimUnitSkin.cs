namespace Kiv;

/// <summary>A unit skin that can play a motion on its figures one after the other, like a wave.</summary>
public class AnimUnitSkin : UnitSkin
{
    public string animKey = "";

    private int animIndex;

    public void Play() => PlayAnim(animKey);

    public void PlayAnim(string anim) => Play(anim);

    public void PlayAnim(string anim, int index) => Figure(index)?.Play(anim);

    public void PlayAnim(string anim, float interval)
    {
        animKey = anim;
        animIndex = 0;
        CancelCalls(nameof(IntervalPlayAnim));
        CallLater(nameof(IntervalPlayAnim), IntervalPlayAnim, every: interval);
    }

    private void IntervalPlayAnim()
    {
        PlayAnim(animKey, animIndex++);
        if (animIndex >= objs.Count)
            CancelCalls(nameof(IntervalPlayAnim));
    }
}
