namespace Game.Scripts.Activity;

using Hexmarch;
using Hexmarch.Engine;
using Kiv;

public class BannerEvent : SystemEvent
{
    /// <summary>With an array of banner objects.</summary>
    public static readonly SystemValue Push = SystemValue.Gain;
}

/// <summary>Shows pushed announcements one after another, with a gap between them.</summary>
public class Banner : Component
{
    private readonly Queue<Json> _waiting = [];
    private float _lastTime;

    /// <summary>The template of a banner. Its <see cref="ShowHelper"/> and its animation decide how it comes and goes.</summary>
    public SceneObject? item;

    /// <summary>The shortest gap in seconds.</summary>
    public float time;

    public void Init(BasePage page)
    {
        _waiting.Clear();
        page.On(
            BannerEvent.Push,
            (Json banners) =>
            {
                foreach (var banner in banners)
                    _waiting.Enqueue(banner);
            }
        );
    }

    protected override void EachFrame()
    {
        if (_waiting.Count == 0 || Stage.Clock.Time - _lastTime <= time)
            return;
        _lastTime = Stage.Clock.Time;
        var banner = ModelTools.Create(item!, SceneObject);
        NodeHelper.Of<ShowHelper>(banner)!.SetData(_waiting.Dequeue());
        banner.Get<ShowHelper>()!.Show();
    }
}
