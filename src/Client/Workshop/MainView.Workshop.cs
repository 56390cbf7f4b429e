namespace project.game.view;

using Game.Defines;
using project.core.view;

public sealed partial class MainView
{
    /// <param name="onConfirm">gets the number of places for maps that the player wants</param>
    public void ShowBuyMap(Action<int>? onConfirm)
    {
        var price = GameCoreManager.single.GetConfig()?.MapConsume;
        Ensure<BuyDialog>().Show(ViewTools.L("购买地图"), "Data", "customMapNum", price, onConfirm);
    }
}
