/*
 * Checks how a map object relates to the local player and how identity numbers from the server are
 * converted. The player is held in the static Global.IdentityData, which each relation test sets
 * and Dispose clears again, so that no player is left for later tests.
 */
namespace Hexmarch.Tests;

using global::Game;
using global::Core.Basics;
using global::Core.Defines;

public sealed class GlobalTests : IDisposable
{
    public void Dispose() => Global.IdentityData = null;

    private static Unit Troop(int identity, int group) =>
        new()
        {
            MapProp = new(new Vector2Int(1, 1)) { Identity = identity, Group = group },
        };

    [Theory]
    // the player is identity 1 of team 2
    [InlineData(1, 2, Relation.Self)]
    [InlineData(3, 2, Relation.Partner)]
    [InlineData(3, 1, Relation.Enemy)]
    [InlineData(99, 0, Relation.Enemy)]
    [InlineData(0, 0, Relation.None)]
    public void RelationsToTheLocalPlayerFollowIdentityAndTeam(int identity, int group, Relation relation)
    {
        // Team 2 makes identity 3 a partner, team 1 an enemy. Identity 0 has no relation, while 99
        // counts as an enemy.
        Global.IdentityData = Troop(1, 2);
        Assert.Equal(relation, Global.GetRelation(Troop(identity, group)));
    }

    [Theory]
    [InlineData(3, 3)]
    [InlineData(11, 9)]
    [InlineData(14, 12)]
    [InlineData(99, 99)]
    [InlineData(9, 0)]
    [InlineData(-1, 0)]
    public void ServerIdentitiesAreNormalised(int sent, int identity) =>
        Assert.Equal(identity, Global.GetIdentity(sent));
}
