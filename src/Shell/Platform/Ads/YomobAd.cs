namespace Kiv;

/// <summary>
/// Yomob's network. No library stands behind it, so no advert ever loads, and whoever waits for one is told at once.
/// </summary>
public sealed partial class YomobAd : PlatformAdapt
{
    private Action? _close,
        _fail,
        _reward;

    public void Bind(Action close, Action fail, Action reward) => (_close, _fail, _reward) = (close, fail, reward);

    public void Load(AdType type, string unitId) { }

    public bool IsLoaded()
    {
        _fail?.Invoke();
        return false;
    }

    public void Show() { }
}
