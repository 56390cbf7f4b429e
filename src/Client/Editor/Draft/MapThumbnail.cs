namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>The picture of a map that goes to the workshop with it: all its land, taken by a camera that looks down.</summary>
public static class MapThumbnail
{
    private const int Size = 512;

    /// <summary>The highest hill must lie well below the camera.</summary>
    private const float LowestCamera = 10;

    public static Picture TakeThumb(this Camera camera, MapDraft draft)
    {
        var (middle, extent) = draft.LandBounds();
        var height = Math.Max(LowestCamera, Math.Max(extent.X, extent.Z) + 2);
        camera.SceneObject.Position = middle with { Y = height };
        camera.Target ??= new(Size, Size);
        return camera.Photograph();
    }

    /// <summary>A folder that cannot be created is only logged, so that saving the map continues.</summary>
    public static void SaveThumb(this Camera camera, MapDraft draft, string path)
    {
        try
        {
            Directory.CreateDirectory(Path.GetDirectoryName(Path.GetFullPath(path))!);
        }
        catch (Exception error) when (error is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error("目录创建失败：" + error.Message);
            return;
        }
        SafeFile.Write(path, camera.TakeThumb(draft).ToPng());
    }
}
