/*
 * Looks up the roads that leave the capital of a running match, by the name of their kind and by
 * their index.
 */
namespace Hexmarch.Tests;

using Kiv;

public sealed class RoadKindTests : WithMatch
{
    [Fact]
    public void ARoadIsFoundByItsKind()
    {
        Watch();
        var roads = RoadService.single;
        var start = Match.Capital.Offset;
        var (end, cells) = roads.GetRoads(start).First();

        // Index 0 and the name 'road' lead to the same cells. An unknown kind gives an empty name
        // and no road instead of an error.
        Assert.Equal(("road", "road", ""), (Kind("road"), roads.GetRoadType(start, end, 0), Kind("sea")));
        Assert.Equal(cells, roads.GetRoad(start, end, "road"));
        Assert.Equal(cells, roads.GetRoad(start, end, 0));
        Assert.Null(roads.GetRoad(start, end, "sea"));

        string Kind(string name) => roads.GetRoadType(start, end, name);
    }
}
