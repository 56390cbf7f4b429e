/*
 * Switches a model's card between two states by whether the model is owned. BindData tints the
 * picture and shows either the lock, price and buy button or, for an owned model that is not in
 * use, the use button.
 */
namespace Game.Scripts.Helper;

using Hexmarch;
using Hexmarch.Engine;
using Hexmarch.Engine.Canvases;
using Kiv;

/// <summary>The card of a model that can be bought and then used.</summary>
public class SelectModelHelper : NodeHelper
{
    public Colour lockColor = Colour.Black;
    public Colour color = Colour.White;
    public ShowModel? model;

    /// <summary>Shows the model's camera.</summary>
    public RawImage? image;
    public SceneObject? price;
    public ButtonHelper? buy;
    public ButtonHelper? use;
    public SceneObject? lockItem;

    /// <summary>The price.</summary>
    public Text? text;

    public override BindDataType bindDataType => BindDataType.Object;

    public override void BindData(Json obj)
    {
        var isOwned = obj["own"].Flag;
        model?.SetModel(obj["key"].Text);
        image?.Colour = isOwned ? color : lockColor;
        lockItem?.Active = !isOwned;
        price?.Active = !isOwned;
        buy?.SceneObject.Active = !isOwned;
        use?.SceneObject.Active = isOwned && !obj["use"].Flag;
        // The rest only fills the buying controls, which are hidden on an owned card.
        if (isOwned)
            return;
        buy?.SetData(!obj["disabled"].Flag);
        text?.Content = $"{obj["gold"].Int}";
    }
}
