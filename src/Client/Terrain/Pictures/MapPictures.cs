namespace Kiv;

using System.Numerics;
using System.Security.Cryptography;
using Hexmarch;
using Hexmarch.Engine;

/// <summary>
/// The pictures of map files, for the scene that holds this component. A picture is known by its map's content, so a
/// changed map gets a new one. Those of the game's maps come with the content; any other is taken once and stored.
/// </summary>
public sealed class MapPictures : Component
{
    /// <summary>Below the content folder and below the data folder.</summary>
    public const string Folder = "mapPictures";

    private readonly Dictionary<(string File, DateTime Written), Task<Photo?>> _pictures = [];

    /// <summary>Maps that wait for the camera. It is slow, so one has its turn in a frame.</summary>
    private readonly Queue<TaskCompletionSource> _waiting = [];

    /// <summary>
    /// Each picture has to be uploaded, and a page asks for all of its pictures at once. So after this many pixels the others
    /// wait for the next frame.
    /// </summary>
    private const float PixelsInAFrame = 250_000;

    private readonly Queue<(TaskCompletionSource Turn, float Pixels)> _ready = [];
    private float _pixelsShown;

    private int _unanswered;

    public bool IsLoading => _unanswered > 0;

    /// <summary>The end of a picture's file name.</summary>
    public static string NameOf(byte[] mapFile) => $"{Convert.ToHexStringLower(SHA256.HashData(mapFile))[..12]}.jpg";

    /// <summary>
    /// Calls back on the main thread, at once if the picture is ready. It gets null for a map that is missing or damaged.
    /// </summary>
    /// <param name="place">the pixels that the picture will cover</param>
    public static async void Request(string mapFile, Vector2 place, Action<Photo?> show)
    {
        if (Scenes.Find<MapPictures>() is not { } pictures || !File.Exists(mapFile))
        {
            show(null);
            return;
        }
        pictures._unanswered++;
        var picture = await pictures.Get(mapFile);
        if (picture is not null)
        {
            await picture.Prepare(place);
            await pictures.NextTurn(place.X * place.Y);
        }
        pictures._unanswered--;
        if (!pictures.IsGone)
            show(picture);
    }

    protected override void EachFrame()
    {
        if (_waiting.TryDequeue(out var camera))
            camera.SetResult();
        _pixelsShown = 0;
        while (_pixelsShown < PixelsInAFrame && _ready.TryDequeue(out var next))
        {
            _pixelsShown += next.Pixels;
            next.Turn.SetResult();
        }
    }

    protected override void WhenDestroyed()
    {
        foreach (var picture in _pictures.Values.Where(picture => picture.IsCompletedSuccessfully))
            picture.Result?.Release();
    }

    private Task NextTurn(float pixels)
    {
        if (_pixelsShown < PixelsInAFrame)
        {
            _pixelsShown += pixels;
            return Task.CompletedTask;
        }
        var turn = new TaskCompletionSource();
        _ready.Enqueue((turn, pixels));
        return turn.Task;
    }

    private Task<Photo?> Get(string mapFile)
    {
        var key = (mapFile, File.GetLastWriteTimeUtc(mapFile));
        return _pictures.TryGetValue(key, out var known) ? known : _pictures[key] = Load(mapFile);
    }

    private async Task<Photo?> Load(string mapFile)
    {
        try
        {
            var map = File.ReadAllBytes(mapFile);
            var name = NameOf(map);
            var stored = Path.Combine(Machine.DataFolder, Folder, name);
            var picture = await Task.Run(() => ReadPicture(FindShipped(name) ?? stored));
            if (picture is not null || !GameWindow.IsOpen)
                return picture;
            var turn = new TaskCompletionSource();
            _waiting.Enqueue(turn);
            await turn.Task;
            var photograph = MapCamera.Photograph(MapArchive.Read(map));
            if (Project.Editor && ContentMaps.IsContent(mapFile))
                ContentMaps.SavePicture(mapFile, name, photograph);
            else
                SafeFile.Write(stored, photograph);
            return Photo.Read(photograph);
        }
        catch (Exception error)
        {
            PlatformLog.Error(error, $"the map \"{mapFile}\" has no picture");
            return null;
        }
    }

    private static string? FindShipped(string name) =>
        Directory.EnumerateFiles(Path.Combine(Machine.ContentFolder, Folder), $"*.{name}").FirstOrDefault();

    private static Photo? ReadPicture(string file) => File.Exists(file) ? Photo.Read(File.ReadAllBytes(file)) : null;
}
