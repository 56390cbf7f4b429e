namespace Game;

using Core.Defines;
using Game.Basics;

/// <summary>Items that are used up, and badges that sit in buildings.</summary>
public partial class GameLogicModule
{
    /// <summary>Gives what was in the building before; 0 for nothing.</summary>
    private int Install(GamePlayer player, GameBuild build, int tool)
    {
        var before = build.toolId;
        player.account.itemMap[build.IdProp.Id] = build.toolId = tool;
        UpdateBuild(build, Changed(DefineType.ToolId, before));
        return before;
    }

    /// <summary>The badge that it takes the place of is sold.</summary>
    private string BuyItemToBuildAction(GamePlayer player, int id, GameBuild build)
    {
        var tool = GetTool(id);
        if (!Owns(player, build))
            return Refused;
        var price = build.toolId > 0 ? Math.Max(0, tool.Buy - GetTool(build.toolId).Sell) : tool.Buy;
        if (!Pay(player, price))
            return NoGold;
        player.account.itemMap[build.IdProp.Id] = build.toolId = id;
        // The view shows what was bought: this report carries the new badge.
        UpdateBuild(build, Changed(DefineType.ToolId, id));
        return "";
    }

    private string UseItemAction(GamePlayer? player, int index, byte dataType, object? param)
    {
        if (player is null)
            return NoPlayer;
        var id = player.account.itemList[index];
        if (id == 0)
            return OddData;
        var tool = GetTool(id);
        if (tool.Type == "use")
        {
            ExecuteDirect(player.id, tool.DirectId, dataType, param);
            player.ChangeItem(index, 0);
        }
        else if (tool.Type == "install")
        {
            var build = FindBuild(param) ?? throw new ArgumentException("a badge needs a building");
            if (!Owns(player, build))
                return Refused;
            player.ChangeItem(index, Install(player, build, id));
        }
        return "";
    }

    private string RemoveItemAction(GamePlayer player, GameBuild build)
    {
        if (!Owns(player, build))
            return Refused;
        if (RemoveItem(player, build) is { Length: > 0 } refusal)
            return refusal;
        var report = Changed(DefineType.ToolId, build.toolId);
        build.toolId = 0;
        UpdateBuild(build, report);
        return "";
    }

    /// <summary>A badge slot and a building exchange what they hold.</summary>
    private string SwitchItemAction(GamePlayer player, int index, GameBuild build)
    {
        if (!Owns(player, build))
            return Refused;
        player.account.installList[index] = Install(player, build, player.account.installList[index]);
        return "";
    }
}
