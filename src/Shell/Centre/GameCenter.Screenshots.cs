namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;

/// <summary>Pictures of what the player sees, kept in the data folder.</summary>
public sealed partial class GameCenter
{
    /// <summary>Files that wait for the end of the frame's drawing.</summary>
    private readonly List<string> _pictures = [];

    /// <summary>A second later the callback hears whether the picture is there, and where.</summary>
    public void CaptureScreenshot(string dir, string fileName, Action<bool, string> callback)
    {
        try
        {
            var folder = FileTools.CreateFolder(Machine.DataFolder, dir);
            var path = Path.Combine(folder, fileName);
            FileTools.DeleteFile(folder, fileName);
            _pictures.Add(path);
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

    private void TakePictures()
    {
        if (_pictures.Count == 0 || !GameWindow.IsOpen)
            return;
        string[] paths = [.. _pictures];
        _pictures.Clear();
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
