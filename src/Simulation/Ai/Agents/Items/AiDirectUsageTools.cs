/*
 * Sorts a direct by what it is aimed at, enemy or friend and building or area, and derives an
 * item's worth and the kind of command argument from that result. Classify comes first; the other
 * methods take only its DirectUsage, so they agree on what a direct is for. None carries through
 * as priority 0 and data type 0, which DirectAim.Aim turns into no place at all.
 */
namespace Game.AiScript;

using Core.Defines;

/// <summary>The kind of target of a direct.</summary>
public enum DirectUsage
{
    None,
    EnemyBuilding,
    FriendBuilding,
    EnemyArea,
    FriendArea,
}

public static class AiDirectUsageTools
{
    private const TargetIdentityDefine Friends = TargetIdentityDefine.Self | TargetIdentityDefine.Partner;

    public static DirectUsage Classify(DirectDefine? direct)
    {
        // A direct that is missing gives None, so callers may pass a failed lookup straight in.
        if (direct is null)
            return DirectUsage.None;
        // Enemies win over friends: a direct flagged for both Enemy and Self counts as hostile in
        // area and building below.
        var targetsEnemies = direct.TargetIdentity.HasFlag(TargetIdentityDefine.Enemy);
        var targetsSides = targetsEnemies || (direct.TargetIdentity & Friends) != 0;
        var area = targetsEnemies ? DirectUsage.EnemyArea : DirectUsage.FriendArea;
        var building = targetsEnemies ? DirectUsage.EnemyBuilding : DirectUsage.FriendBuilding;
        switch (direct.Key)
        {
            case "EB":
                return DirectUsage.EnemyBuilding;
            case "PB":
                return DirectUsage.FriendBuilding;
            case "EA":
                return DirectUsage.EnemyArea;
            case "PA":
                return area;
            // A key that is set but not listed ends here. Only a null or empty key goes on to be
            // judged by the direct's other properties.
            case { Length: > 0 }:
                return DirectUsage.None;
        }
        // Accepting road cells but not buildings makes it an area direct, whatever its TargetMode.
        // This must precede the switch, which would call a Single one a building direct.
        if (
            targetsSides
            && direct.ValidTargetType(DefineType.NodeByte)
            && !direct.ValidTargetType(DefineType.BuildByte)
        )
        {
            return area;
        }

        return direct.TargetMode switch
        {
            TargetModeDefine.Single when targetsSides => building,
            TargetModeDefine.Self when direct.TargetIdentity == 0 || (direct.TargetIdentity & Friends) != 0 =>
                DirectUsage.FriendBuilding,
            TargetModeDefine.Range when targetsSides => area,
            _ => DirectUsage.None,
        };
    }

    /// <summary>Expensive items and those used against enemies rank higher.</summary>
    public static int ComputePriority(DirectUsage usage, int buyCost) =>
        usage switch
        {
            DirectUsage.EnemyBuilding => 6 + buyCost / 3,
            DirectUsage.EnemyArea => 5 + buyCost / 3,
            DirectUsage.FriendBuilding or DirectUsage.FriendArea => 3 + buyCost / 3,
            _ => 0,
        };

    public static byte GetDataType(DirectUsage usage) =>
        usage switch
        {
            DirectUsage.EnemyBuilding or DirectUsage.FriendBuilding => DefineType.BuildByte,
            DirectUsage.EnemyArea or DirectUsage.FriendArea => DefineType.NodeByte,
            _ => 0,
        };

    public static bool IsEnemyOriented(DirectUsage usage) =>
        usage is DirectUsage.EnemyBuilding or DirectUsage.EnemyArea;
}
