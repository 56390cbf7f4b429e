namespace Game;

using Core;
using Game.Defines;
using Hexmarch;

// Draws for whoever shows a hand of item cards. The hands of a match are dealt by its rules, the same on every peer.
public partial class GamePlayerModule
{
    /// <summary>The highest level of item cards by now.</summary>
    public int GetShopLevel() => ItemCardLevel.At(Global.gameTime);

    /// <summary>
    /// One of these items up to the shop level, those of higher levels more often; any of them when there is none, and 0
    /// from an empty list.
    /// </summary>
    public int DrawByLevel(int[]? useList, int shopLevel, SeededRandom random)
    {
        if (useList is not { Length: > 0 })
            return 0;
        var open = useList
            .Select(_gameDefineModule.GetTool)
            .OfType<Tool>()
            .Where(tool => tool.Level <= shopLevel)
            .ToList();
        if (open.Count == 0)
            return useList[random.Next(0, useList.Length)];
        int[] weights = [.. open.Select(tool => Math.Max(1, tool.Level))];
        return open[FixedMath.GetIndex(random.Next(0, weights.Sum()), weights)].Id;
    }
}
