namespace Game.Modules;

using System.Globalization;
using Hexmarch;
using Kiv;
using CBuild = CastleLogicModule.CBuild;

/// <summary>Turns the entries of a castle layout into the buildings and roads of a raid. Bad data is no error here.</summary>
public static class CastleMapParser
{
    private const int UsualHealth = 20;

    /// <summary>Every element record that parses is a building.</summary>
    public static List<CBuild> ParseBuildings(
        IEnumerable<string>? infoLayer,
        string? dataJson,
        IReadOnlyCollection<int>? towerElementIds,
        int towerRange,
        int towerAtk
    )
    {
        var keyText = Json.TryParse(dataJson ?? "", out var data) ? data[MapFile.Keep].Text : "";
        List<CBuild> buildings = [];
        foreach (var text in infoLayer ?? [])
        {
            if (!Json.TryParse(text, out var record) || !record.IsObject)
                continue;
            var cell = ParseOffset(record["offset"].Text);
            var detail = record["detail"];
            var isTower = towerElementIds?.Contains(record["id"].Int) == true;
            buildings.Add(
                new()
                {
                    Id = buildings.Count + 1,
                    Pos = cell,
                    Hp = detail.Has("health") ? SafeInt(detail["health"].Text) : UsualHealth,
                    IsCore = keyText.Length > 0 && cell == ParseOffset(keyText),
                    IsTower = isTower,
                    TowerRange = isTower ? towerRange : 0,
                    TowerAtk = isTower ? towerAtk : 0,
                }
            );
        }
        return buildings;
    }

    /// <summary>Each entry of two cells or more is a path. An odd last number, the kind of road, is ignored.</summary>
    public static List<Vector2Int[]> ParseRoads(IEnumerable<int[]>? rLayer) =>
        [.. (rLayer ?? []).Where(entry => entry.Length >= 4).Select(CellsOf)];

    public static Vector2Int ParseOffset(string? text)
    {
        var parts = (text ?? "").Split(',');
        return new(SafeInt(parts[0]), SafeInt(parts.ElementAtOrDefault(1)));
    }

    public static int SafeInt(string? text) =>
        int.TryParse(text, NumberStyles.Integer, CultureInfo.InvariantCulture, out var number) ? number : 0;

    private static Vector2Int[] CellsOf(int[] entry) =>
        [.. Enumerable.Range(0, entry.Length / 2).Select(i => new Vector2Int(entry[2 * i], entry[2 * i + 1]))];
}
