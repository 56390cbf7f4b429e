namespace Hexmarch.Maps;

using Game.Spaces;
using Kiv;

/// <summary>
/// The built-in castle. Four towers cover the way in from the south, and their roads join it only behind the keep: a raid
/// through the front gate is shot down before it reaches one, and so is one that scatters over all entrances. From the
/// two side gates the towers fall first. The roads end at the entrances that Scenes/Castle.xml names.
/// </summary>
public static class Castle
{
    private const int WallRadius = 6;
    private const int FrontGateHealth = 700;

    private static readonly Vector2Int Keep = new(0, 0),
        FrontGate = new(0, -WallRadius);

    public static readonly MapPlan Plan = new($"castle/{CastleGameSpace.MyCastleId}", Symmetry.None, Climate.Mild, Draw)
    {
        Woods = 0.4f,
        Hills = 0,
        Writer = Write,
    };

    private static void Draw(Chart map)
    {
        map.Island(32, 22, bays: 0.06f, corners: 2.6f);
        map.Own(Keep.X, Keep.Y, "castle", 1200);
        map.Own(0, -3, "fort", 1500);
        map.Own(0, 2, "watch", CastleLayout.TowerHealth);
        StraightRoad(new(0, -8), new(0, 2));
        foreach (var side in (int[])[-1, 1])
        {
            map.Own(2 * side, -4, "cannon", CastleLayout.TowerHealth);
            map.Own(2 * side, -1, "arrow", CastleLayout.TowerHealth);
            map.Own(4 * side, 0, side < 0 ? "house" : "flat", CastleLayout.HouseHealth);
            map.Own(2 * side, 4, side < 0 ? "mansion" : "ground", CastleLayout.HouseHealth);
            StraightRoad(new(8 * side, 4), new(4 * side, 2), new(4 * side, 0), new(2 * side, -1), new(2 * side, -4));
            StraightRoad(new(4 * side, 2), new(2 * side, 3), new(0, 2));
            // Set back from the road, so that the way to the towers is the nearer one from a side gate.
            StraightRoad(new(2 * side, 3), new(2 * side, 4));
        }

        void StraightRoad(params Vector2Int[] bends)
        {
            foreach (var (from, to) in bends.Zip(bends.Skip(1)))
            {
                for (var cell = from; cell != to; cell = Chart.Around(cell).MinBy(near => HexCube.Distance(near, to)))
                    map.Roads.Add(cell);
                map.Roads.Add(to);
            }
        }
    }

    private static SavedMap Write(Chart map)
    {
        // Nothing tall hides the walls, the entrances or a raid.
        foreach (var cell in HexCube.DistanceRange(Keep, WallRadius + 2).Where(map.Heights.ContainsKey))
        {
            if (map.Growth.GetValueOrDefault(cell).Kind is not ("field" or "haystack" or "well" or "flowers" or "bush"))
                map.Growth.Remove(cell);
        }

        var draft = new MapWriter(map).Build();
        var layout = new CastleLayout(draft);
        layout.Data[MapFile.Keep] = MathTools.ToString(Keep);
        layout.AddWallArea(HexCube.DistanceRange(Keep, WallRadius));
        foreach (var (cell, gate) in draft.Elements.Records.Where(record => draft.Walls.IsGate(record.Key)))
            gate["detail"]["health"] = cell == FrontGate ? FrontGateHealth : CastleLayout.GateHealth;
        return layout.Write();
    }
}
