/*
 * Shows one tag for each id in a bound array: the pool is set to the array's length, then each
 * copy looks up its tag by the id's text and takes over its label and colour.
 */
namespace Kiv;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;

/// <summary>Shows the tags of a map from their ids.</summary>
public class MapTagHelper : NodeHelper
{
    private readonly CopyPool _tags = new();

    public SceneObject? item;

    public override BindDataType bindDataType => BindDataType.List;

    public override void BindList(Json array)
    {
        _tags.Show(array.Count, item!, SceneObject);
        // The template has to carry a MapTagItemHelper, because the lookup on each copy is used
        // without a null check.
        for (var i = 0; i < array.Count; i++)
            _tags[i].Get<MapTagItemHelper>()!.SetData(MapTagTools.Get(array[i].Text));
    }
}

public class MapTagItemHelper : NodeHelper
{
    public TextHelper? label;
    public Image? body;

    public void SetData(MapTagSettings.TagItem tag)
    {
        label?.SetData(tag.label);
        body?.Colour = tag.color;
    }
}
