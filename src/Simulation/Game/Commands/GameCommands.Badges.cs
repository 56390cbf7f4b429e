namespace Game;

using Core.Defines;
using Game.Basics;
using static Game.GameLogicModule;

/// <summary>Commands that use items and install badges in buildings.</summary>
public sealed partial class GameCommands
{
    /// <summary>Installs a badge and returns the previous one; 0 for none.</summary>
    private int Install(GamePlayer player, GameBuild build, int tool)
    {
        var before = build.toolId;
        build.toolId = tool;
        player.account.itemMap[build.IdProp.Id] = tool;
        rules.UpdateBuild(build, Changed(DefineType.ToolId, before));
        return before;
    }

    /// <summary>Buys a badge for a building. The badge that it replaces is sold.</summary>
    private string BuyItemToBuildAction(GamePlayer player, int id, GameBuild build)
    {
        var tool = GetTool(id);
        if (!Owns(player, build))
            return Refused;
        var price = build.toolId > 0 ? Math.Max(0, tool.Buy - GetTool(build.toolId).Sell) : tool.Buy;
        if (!Pay(player, price))
            return NoGold;
        build.toolId = id;
        player.account.itemMap[build.IdProp.Id] = id;
        // Unlike other reports, this one carries the new value: the view shows what was bought.
        rules.UpdateBuild(build, Changed(DefineType.ToolId, id));
        return "";
    }

    private string UseItemAction(GamePlayer? player, int index, byte dataType, object? param)
    {
        if (player is null)
            return NoPlayer;
        var id = player.account.itemList[index];
        if (id == 0)
            return InvalidData;
        var tool = GetTool(id);
        if (tool.Type == "use")
        {
            if (RefuseAim(player, tool.DirectId, dataType, param) is { Length: > 0 } refusal)
                return refusal;
            rules.ExecuteDirect(player.id, tool.DirectId, dataType, param);
            player.ChangeItem(index, 0);
        }
        else if (tool.Type == "install")
        {
            var build = rules.FindBuild(param) ?? throw new ArgumentException("a badge needs a building");
            if (!Owns(player, build))
                return Refused;
            var replaced = Install(player, build, id);
            player.ChangeItem(index, replaced);
        }
        return "";
    }

    private string RemoveItemAction(GamePlayer player, GameBuild build)
    {
        if (!Owns(player, build))
            return Refused;
        if (rules.RemoveItem(player, build) is { Length: > 0 } refusal)
            return refusal;
        var report = Changed(DefineType.ToolId, build.toolId);
        build.toolId = 0;
        rules.UpdateBuild(build, report);
        return "";
    }

    /// <summary>Swaps the contents of a badge slot and a building.</summary>
    private string SwitchItemAction(GamePlayer player, int index, GameBuild build)
    {
        if (!Owns(player, build))
            return Refused;
        var slots = player.account.installList;
        slots[index] = Install(player, build, slots[index]);
        return "";
    }
}
