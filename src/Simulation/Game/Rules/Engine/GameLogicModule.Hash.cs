/*
 * Folds buildings and then sides into one number that peers can compare, and writes the same
 * values as text. Mix feeds each value to the total and to the hash of the current entry, which
 * the text shows after "#". Each call replaces LastStateSnapshot.
 */
namespace Game;

using System.Text;

/// <summary>
/// The state hash for desync detection. It covers what diverges soonest: the buildings and each side's gold, level and
/// cards. The snapshot text shows where two peers differ.
/// </summary>
public partial class GameLogicModule
{
    private readonly StringBuilder _snapshot = new();

    public string LastStateSnapshot { get; private set; } = "";

    public int ComputeStateHash()
    {
        var world = 17;
        var own = 17;
        _snapshot.Clear();
        // List order counts: the same buildings in another order give another hash.
        for (var i = 0; i < bList.Count; i++)
        {
            var build = bList[i];
            own = 17;
            Mix(build.BattleProp.Health);
            // A building without an account mixes in no owner, though the text shows -1.
            if (build.Account is { } owner)
                Mix(owner.GetAccountId());
            var attr = build.AbilityProp?.Attr;
            if (attr is not null)
            {
                Mix(attr.Attack);
                Mix(attr.Defense);
            }
            _snapshot.Append(
                $"b{i}#{own}:{build.BattleProp.Health}/{build.Account?.GetAccountId() ?? -1}/{attr?.Attack ?? 0}/{attr?.Defense ?? 0} "
            );
        }
        foreach (var player in pList)
        {
            own = 17;
            Mix(player.gold);
            Mix(player.level);
            Mix(player.account.cardList.Count);
            foreach (var card in player.account.cardList)
                Mix(card);
            _snapshot.Append($"p{player.id}#{own}:{player.gold}/{player.level}/cards[");
            _snapshot.AppendJoin(',', player.account.cardList).Append("] ");
        }
        LastStateSnapshot = _snapshot.ToString();
        return world;

        void Mix(int value)
        {
            // Starting from 17, a value of 5 gives 17 * 31 + 5 = 532. Overflow wraps instead of
            // throwing.
            world = unchecked(world * 31 + value);
            own = unchecked(own * 31 + value);
        }
    }
}
