namespace Game.Spaces;

using Kiv;

// The batch mode, for whoever runs the workshop: it opens one published map after the other and renews its tags and
// its thumbnail. It is switched on in the scene's template.
public partial class CreateUISpace
{
    public bool auto;

    /// <summary>The number of the workshop record that the batch is at.</summary>
    public int id;

    public void Next() => LoadOnline(++id);

    public void Prev() => LoadOnline(--id);

    public void LoadOnline(int record) =>
        StartRoutine(
            Manager.DBGet(
                "user_map",
                $"{record}",
                found =>
                {
                    var map = NewRecord(UnusedId(), found["map_no"].Text, found["title"].Text);
                    foreach (var key in (string[])["desc", "type", "classes", "data", "tags"])
                        map[key] = found[key];
                    LoadOnline(map);
                }
            )
        );

    /// <summary>A download is skipped when its file exists.</summary>
    private static int UnusedId()
    {
        var mapId = DateTools.GetNowTime();
        while (File.Exists(Global.LocalMapWithId($"{mapId}")))
            mapId++;
        return mapId;
    }

    /// <summary>A map that could not be read keeps its tags and its picture.</summary>
    private void LoadEnd()
    {
        if (auto)
            Later(_isLoaded ? UpdateData : UpdateEnd);
    }

    private void UpdateData()
    {
        var no = _map["no"].Text;
        var thumbnail = ThumbCamera.TakeThumb(Draft).ToPng();
        MapTags.SaveTags(_map, Terrain.blockList.Count);
        Kiv.Ashwyrm.Map.UpdateMap(
            no,
            _map["tags"],
            (_, _) => Manager.UploadMapThumb(thumbnail, no, (_, _) => UpdateEnd())
        );
    }

    private void UpdateEnd()
    {
        if (auto)
            Later(Next);
    }
}
