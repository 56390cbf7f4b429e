namespace Kiv;

using Hexmarch.Engine;

/// <summary>Plays a toast with the bound object whenever its value, a time stamp, grows.</summary>
public class ToastHelper : NodeHelper
{
    private readonly List<ToastItemHelper> _items = [];
    private float _lastStamp;

    public SceneObject? item;

    public override BindDataType bindDataType => BindDataType.Float;

    public override void BindData(float value)
    {
        if (value <= _lastStamp)
            return;
        _lastStamp = value;
        var toast = GetItem();
        BindItem(Of<ToastItemHelper>(toast.SceneObject)!, toast.index, data);
        toast.Show();
    }

    /// <summary>An item that has played, or a new one.</summary>
    public ToastItemHelper GetItem()
    {
        if (_items.Find(toast => !toast.show) is { } free)
            return free;
        _items.Add(ModelTools.Create(item!, SceneObject).Get<ToastItemHelper>()!);
        return _items[^1];
    }
}

public class ToastItemHelper : NodeHelper, AnimationHelper.Notice
{
    /// <summary>Seconds from the request to the start of the animation.</summary>
    public float time;
    public AnimationHelper? anim;

    /// <summary>It waits for its turn or plays.</summary>
    public bool show { get; private set; }

    public void Show()
    {
        show = true;
        anim?.SetNotice(this);
        CallLater(nameof(Play), Play, after: time);
    }

    public void Play() => anim?.Forward();

    public void OnStart(string key) => SceneObject.Active = true;

    public void OnEnd(string key)
    {
        show = false;
        SceneObject.Active = false;
    }
}
