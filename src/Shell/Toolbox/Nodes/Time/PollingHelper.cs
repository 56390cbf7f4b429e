namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>Alternates between two views while its comparison holds; otherwise the first one stays.</summary>
public class PollingHelper : CompareHelper
{
    private float _timer;
    private bool _isPolling;
    private bool _showsPrimary = true;

    public NodeHelper? primary;
    public NodeHelper? secondary;

    /// <summary>Seconds for each view.</summary>
    public float interval = 5;

    public override void SetData(Json json)
    {
        base.SetData(json);
        Apply();
    }

    public override void Show()
    {
        if (!_isPolling)
            Restart(polls: true);
    }

    public override void Hide() => Restart(polls: false);

    public void Apply()
    {
        primary?.SceneObject.Active = _showsPrimary;
        secondary?.SceneObject.Active = !_showsPrimary;
    }

    protected override void EachFrame()
    {
        if (!_isPolling)
            return;
        _timer += Stage.Clock.Delta;
        if (_timer < interval)
            return;
        _timer = 0;
        _showsPrimary = !_showsPrimary;
        Apply();
    }

    private void Restart(bool polls)
    {
        _timer = 0;
        _isPolling = polls;
        _showsPrimary = true;
        Apply();
    }
}
