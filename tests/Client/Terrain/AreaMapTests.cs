/*
 * Checks the two kinds of area data: the force map, which merges pictures and fills in mock data,
 * and the container of placed things, which is packed and unpacked. The second test sends an area
 * through Encode and Decode and compares the units of the copy.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using Hexmarch.Engine;
using Kiv;

public class AreaMapTests
{
    [Fact]
    public void OfSeveralPicturesTheLastOneIsSeenWhereItShowsAnything()
    {
        var force = new SceneObject("force").Add<Forcemap>();
        force.mapResolution = new(3, 1);
        var merged = force.Merge([Row(9, 9, 9), Row(0, 5, 5), Row(0, 0, 3)]);
        // Only the alphas are compared. The last picture with an alpha above 0 wins: 9 stays at
        // the first pixel, 5 replaces it at the second and 3 at the third.
        Assert.Equal([9, 5, 3], merged.Pixels.Chunk(4).Select(pixel => (int)pixel[3]));

        // Of eight numbers one is the side's.
        var held = force.MockData(new Picture(80, 80), 2).SelectMany(column => column).ToList();
        // An eighth of 80 * 80 = 6400 numbers is 800, and the range leaves room on both sides.
        Assert.InRange(held.Count(value => value == byte.MaxValue), 650, 950);

        static Picture Row(params byte[] alphas) =>
            new(alphas.Length, 1, [.. alphas.SelectMany(alpha => (byte[])[1, 2, 3, alpha])]);
    }

    [Fact]
    public void AnAreaComesBackAndTheLastThingAtAPlaceStays()
    {
        var manager = new SceneObject("manager").Add<AreaMapManager>();
        // The name tree stands at 0 and 2, and a unit packed under it comes back with the later
        // index, 2.
        AreaMapLayer woods = new() { Indexs = ["tree", "pine", "tree"] };
        AreaMapLayer unknown = new() { Indexs = ["rock"] };
        manager.Layers.Add(woods);
        var area = AreaMapContainer.Init(manager, new(10, 0, 0));
        area.Add(default, Quaternion.Identity, woods, "tree");
        area.Add(new(1, 0, 2), new(0, 1, 0, 0), woods, "pine");
        // Same place as the pine, so this one replaces it; the different rotation shows which of
        // the two stayed.
        area.Add(new(1, 0, 2), new(0, 0, 1, 0), woods, "tree");
        area.Add(new(5, 0, 0), Quaternion.Identity, unknown, "rock");

        var packed = area.Encode();
        // Packing again without a change returns the same array, and a decoded copy likewise gives
        // back the array it was read from.
        Assert.Same(packed, area.Encode());
        var copy = AreaMapContainer.Init(manager);
        copy.Decode(packed);
        Assert.Same(packed, copy.Encode());
        Assert.Equal(
            [
                new(0, 2, default, Quaternion.Identity),
                new(0, 2, new(1, 0, 2), new(0, 0, 1, 0)),
                new(-1, 0, new(5, 0, 0), Quaternion.Identity),
            ],
            copy.Select(unit => unit.Value.Inline())
        );
        // The rock's layer was not given to the manager, so it comes back as layer -1 with an
        // empty asset name, but keeps its place.
        Assert.Equal(["tree", "tree", ""], copy.Select(unit => unit.Value.Assets()));
        // Units are stored relative to their area: 10 + 1 = 11.
        Assert.Equal(new(11, 0, 2), area.ElementAt(1).Value.World());

        Assert.True(copy.Remove(default));
        Assert.Equal(2, copy.Count());
        // An announced length that nobody sent must not fill the memory.
        Assert.Throws<InvalidDataException>(() => copy.Decode([0xdd, 0x7f, 0xff, 0xff, 0xff]));
        // The failed decoding has left the earlier content in place.
        Assert.Equal(2, copy.Count());
    }
}
