namespace Kiv;

using Game.Managers;
using Hexmarch;

/// <summary>The workshop tags that follow from a map itself: its size and how hard its computer players are.</summary>
public static class MapTags
{
    private const int MediumFrom = 500,
        LargeAbove = 2000;

    private static readonly (string AiMode, string Tag)[] HardestFirst =
    [
        (AiModes.Hell, "6"),
        (AiModes.Hard, "5"),
        (AiModes.Easy, "4"),
    ];

    /// <summary>Renews the record's automatic tags. Those that its maker chose stay.</summary>
    public static void SaveTags(Json map, int blockCount)
    {
        var tags = map["tags"].Select(tag => tag.Text).Where(id => !MapTagTools.Get(id).auto).ToList();
        tags.Add(
            blockCount switch
            {
                < MediumFrom => "1",
                <= LargeAbove => "2",
                _ => "3",
            }
        );
        var seats = map["data"]["playerList"].Select(seat => seat["data"]).ToList();
        var modes = HardestFirst.Where(mode => seats.Exists(seat => seat["aiMode"].Text == mode.AiMode));
        tags.AddRange(modes.Take(1).Select(mode => mode.Tag));
        if (seats.Exists(seat => seat["difficulty"].Int > 0))
            tags.Add("7");
        map["tags"] = Json.List(tags.Distinct().Select(id => (Json)id));
    }
}
