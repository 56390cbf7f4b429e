namespace Kiv;

/// <summary>What only a phone and its store app can do. On a desktop each request leaves a warning in the log.</summary>
public static class MobileServices
{
    public static void RequestPermission(string name) => Refuse("the permission " + name);

    public static void OpenCommunityScene(string sceneId) => Refuse("the community scene " + sceneId);

    public static void OpenStorePage() => Refuse("the store page");

    private static void Refuse(string what) => LogTools.Warn("{0} does not exist on this platform", [what]);
}
