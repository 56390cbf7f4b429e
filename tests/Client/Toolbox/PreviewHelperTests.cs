/*
 * Hands names and flags to helpers on plain scene nodes, as bound data would, and checks which
 * model, skin or map size results.
 */
namespace Hexmarch.Tests;

using Hexmarch.Engine;
using Kiv;

/// <summary>Node helpers that show models of the scene by name.</summary>
public sealed class PreviewHelperTests : SceneTest
{
    [Fact]
    public void ANodeShowsTheSkinAndTheModelThatItsValueNames()
    {
        var node = new SceneObject("node");
        var preview = node.Add<ShowModel>();
        node.Add<ModelHelper>().showModel = preview;
        // The empty name comes last and loads nothing, so the second model remains the last one.
        // The first is hidden when the second comes, but can still be fetched by its name.
        foreach (var name in new[] { "UnitItem/acolyte-1", "UnitItem/acolyte-2", "" })
            node.Get<ModelHelper>()!.SetData(name);
        Assert.EndsWith("UnitItem/acolyte-2", preview.last!.Name);
        Assert.False(preview.GetItem("UnitItem/acolyte-1")!.Active);

        var worn = new SceneObject("worn").Add<SkinHelper>();
        worn.SetData("UnitItem/acolyte-1");
        Assert.Equal(worn.SceneObject, worn.skin!.Parent);
        // For a skin the empty name does clear what was there.
        worn.SetData("");
        Assert.Null(worn.skin);
    }

    [Fact]
    public void ANodeSwitchesTheSizeOfTheMinimap()
    {
        var map = new SceneObject("map") { Active = false }.Add<MiniMap>();
        var node = new SceneObject("node").Add<MiniMapHelper>();
        node.Map = map;
        node.SetData(false);
        Assert.False(map.full);
        node.SetData(true);
        Assert.True(map.full);
    }
}
