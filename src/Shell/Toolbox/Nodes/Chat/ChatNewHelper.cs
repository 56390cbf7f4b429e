/*
 * Looks up the message list under the channel's key and hands its last element to one item, which
 * is hidden while the list is empty.
 */
namespace Kiv;

using Hexmarch;

/// <summary>Shows the newest message of the present channel.</summary>
public class ChatNewHelper : NodeHelper
{
    public ChatItemHelper? item;
    public SelectKey channelKey = SelectKey.None;

    public override BindDataType bindDataType => BindDataType.All;

    public override void BindData(Json obj) => BindList(Pick(dataKey)[Pick(channelKey).Text]);

    public override void BindList(Json array)
    {
        item?.SceneObject.Active = array.Count > 0;
        if (array.Count > 0)
            item?.SetData(ElementAt(array, array.Count - 1));
    }
}
