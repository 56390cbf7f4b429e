namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>Screenshots, saved in the data folder.</summary>
public sealed partial class GameCenter
{
    /// <summary>The paths of the screenshots to save once this frame is rendered.</summary>
    private readonly List<string> _pendingScreenshots = [];

    /// <summary>Calls back after one second with whether the file exists, and its path.</summary>
    public void CaptureScreenshot(string dir, string fileName, Action<bool, string> callback)
    {
        try
        {
            var folder = FileTools.CreateFolder(Machine.DataFolder, dir);
            var path = Path.Combine(folder, fileName);
            FileTools.DeleteFile(folder, fileName);
            _pendingScreenshots.Add(path);
            WaitSeconds(1, () => callback(File.Exists(path), path));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(e, "截图失败，错误信息");
            callback(false, "");
        }
    }

    public void CaptureScreenshotTmp(Action<bool, string> callback) =>
        CaptureScreenshot("ScreenShot", "tmp.png", callback);

    private void SaveScreenshots()
    {
        if (_pendingScreenshots.Count == 0 || !GameWindow.IsOpen)
            return;
        string[] paths = [.. _pendingScreenshots];
        _pendingScreenshots.Clear();
        var png = GameWindow.ReadPicture().ToPng();
        try
        {
            foreach (var path in paths)
                SafeFile.Write(path, png);
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException)
        {
            PlatformLog.Error(e, "截图失败，错误信息");
        }
    }
}
