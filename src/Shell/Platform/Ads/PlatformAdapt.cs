namespace Kiv;

/// <summary>One advert network, as <see cref="AdManager"/> drives it. It holds one advert at a time.</summary>
public interface PlatformAdapt
{
    /// <summary>The handlers run on the main thread; a reward comes before its close.</summary>
    void Bind(Action close, Action fail, Action reward);

    void Load(AdType type, string unitId);

    bool IsLoaded();

    void Show();
}
