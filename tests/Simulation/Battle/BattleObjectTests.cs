/*
 * Checks the data side of battle objects: who counts as own, partner or enemy, how fields are read
 * and changed by key, where a moving unit stands, and how health changes are limited. Each test
 * builds its objects by hand and needs no running battle. The records are filled from raw rows as
 * a server would send them, including short, null and negative values. The last test pins the
 * rounding of fixed-point vectors, whose components are whole thousandths.
 */
namespace Hexmarch.Tests;

using System.Numerics;
using global::Core;
using global::Core.Basics;
using global::Core.Defines;
using Kiv;

public class BattleObjectTests
{
    private sealed record Side(int Identity, int Group, int Account) : IdentityData
    {
        public int GetIdentity() => Identity;

        public int GetGroup() => Group;

        public int GetAccountId() => Account;
    }

    /// <summary>
    /// The entries are factories, so each case gets a fresh object and cannot see the group or
    /// identity set by another. They all carry account 7, which the cases match or miss.
    /// </summary>
    private static readonly Dictionary<string, Func<MapObject>> Kinds = new()
    {
        ["side"] = () => new Account { OpenProp = new() { Id = 7 } },
        ["building"] = () => new Build { IdProp = new() { Account = 7 } },
        ["troop"] = () => new Unit { IdProp = new() { Account = 7 } },
        ["area"] = () => new Area { IdProp = new() { Account = 7 } },
    };

    [Theory]
    // kind, its group and identity, the other's identity, group and account, own, partner
    [InlineData("troop", 0, 3, 3, 2, 9, true, true)]
    [InlineData("troop", 0, 3, 4, 0, 7, false, false)]
    [InlineData("troop", 2, 3, 4, 2, 9, false, true)]
    [InlineData("troop", 2, 3, 3, 1, 9, true, false)]
    [InlineData("building", 0, 3, 4, 0, 7, true, false)]
    [InlineData("building", 1, 3, 4, 1, 8, false, true)]
    [InlineData("side", 0, 3, 3, 0, 8, false, true)]
    [InlineData("side", 0, 3, 4, 0, 7, true, false)]
    // An area belongs to several identities at once.
    [InlineData("area", 0, 5, 4, 0, 7, false, true)]
    [InlineData("area", 0, 5, 2, 0, 7, false, false)]
    public void RelationsFollowAccountIdentityAndGroup(
        string kind,
        int group,
        int identity,
        int otherIdentity,
        int otherGroup,
        int otherAccount,
        bool own,
        bool partner
    )
    {
        // Troops are own by identity, buildings and sides by account. A group other than 0 decides
        // partnership alone: a troop can be own and still no partner. With group 0, troops and
        // sides compare identities. For the area, 5 and 4 have a bit in common, while 5 and 2 have
        // none.
        var thing = Kinds[kind]();
        thing.MapProp.Group = group;
        thing.MapProp.Identity = identity;
        var other = new Side(otherIdentity, otherGroup, otherAccount);
        Assert.Equal((own, partner, !partner), (thing.IsSelf(other), thing.IsPartner(other), thing.IsEnemy(other)));
        // Null has no relation at all, so IsEnemy is more than the negation of IsPartner.
        Assert.Equal((false, false, false), (thing.IsSelf(null), thing.IsPartner(null), thing.IsEnemy(null)));
    }

    [Fact]
    public void FieldsAreReadByKeyAndMaxHealthReadsAllHealth()
    {
        var build = new Build(new Vector2Int(3, 4))
        {
            BattleProp = new()
            {
                Health = 12,
                AllHealth = 500,
                MaxHealth = 400,
            },
        };
        // The id of a building is its position as text. The key maxHealth gives AllHealth, 500,
        // and not the MaxHealth of 400; an unknown key gives null.
        Assert.Equal(
            ["(3, 4)", 12, 500, new Vector2Int(3, 4), null],
            new[] { "id", "health", "maxHealth", "position", "speed" }.Select(build.GetField)
        );
        var side = new Account { OpenProp = new() { Id = 2 } };
        Assert.Equal(
            [2, "2", 0, null, null],
            new[] { "id", "key", "health", "position", "allHealth" }.Select(side.GetField)
        );
    }

    [Fact]
    public void RecordsAreReadFromRowsAndApplyFieldChanges()
    {
        // Four bytes form one number, lowest byte first, giving 30 and 40. The single 9 at the end
        // is incomplete and is dropped.
        byte[] healths = [30, 0, 0, 0, 40, 0, 0, 0, 9];
        // The shield of -5 is read as 0, and MaxHealth comes out as 120, the same as AllHealth.
        var battle = new BattleProp([100, 120, 0, 0, 0, healths, -5, 50]);
        Assert.Equal(
            (100, 120, 120, 0, 50, 0),
            (
                battle.Health,
                battle.AllHealth,
                battle.MaxHealth,
                battle.ShieldHealth,
                battle.AllShieldHealth,
                battle.GroupHealth.Length
            )
        );
        Assert.Equal([30, 40], battle.Healths);

        // Capturing starts after the row has been read, so only the message of the update below is
        // counted.
        using var log = PlatformLog.Capture();
        // The value -3 is raised to 0, which equals the present shield. The result is therefore
        // false, no change, but the warning is still written.
        Assert.False(battle.UpdateField("shieldHealth", -3, out _));
        Assert.Equal("[Shield] 写入负护盾 -3 → 钳为 0(检查谁把 shield attr 算成了负值)", Assert.Single(log.Texts));
        // A long is accepted for an int field, and the old value is handed out.
        Assert.True(battle.UpdateField("health", 90L, out var old));
        Assert.Equal((100, 90), (old, battle.Health));
        Assert.True(battle.UpdateField("healths", null, out _));
        Assert.Empty(battle.Healths);

        var move = new MoveProp([new byte[] { 1, 2 }, new object?[] { new byte[] { 3, 4 }, null }, 1]);
        Assert.Equal([new Vector2Int(3, 4), default], move.Plan);
        Assert.False(move.UpdateField("planIndex", 1, out _));
        // Both parts must be false: an equal value reports no change and also leaves the old value
        // null.
        Assert.False(move.UpdateField("direction", new byte[] { 1, 2 }, out old) || old is not null);
        // One byte is too short for a position. The call still returns true, but the direction
        // stays at (1, 2).
        Assert.True(move.UpdateField("direction", new byte[] { 9 }, out old));
        Assert.Equal((new Vector2Int(1, 2), new Vector2Int(1, 2)), (old, move.Direction));
    }

    [Theory]
    [InlineData(900, 0, 0)]
    [InlineData(1000, 0, 0)]
    [InlineData(1200, 2, 0)]
    [InlineData(1250, 2, 0.5f)]
    [InlineData(1400, 4, 0)]
    [InlineData(9000, 4, 0)]
    public void APositionIsInterpolatedBetweenCells(int time, int cell, float beyond)
    {
        // The move time covers the whole plan, so four steps in 400 ms take 100 each. At 1250 the
        // unit is 2.5 steps along, halfway between cells 2 and 3. Times before the start or after
        // the end stay on the first or last cell.
        var move = new MoveProp
        {
            Plan = [.. Enumerable.Range(0, 5).Select(x => new Vector2Int(x, 0))],
            moveStartTime = 1000,
            moveTime = 400,
            Moving = true,
        };
        Vector3 Centre(int i) => HexCube.FromOffset(move.Plan[i]).ToPosition();
        // The minimum keeps the next index inside the plan when the unit is already on the last
        // cell.
        var expected = Vector3.Lerp(Centre(cell), Centre(Math.Min(cell + 1, 4)), beyond);
        Assert.True(Vector3.Distance(expected, move.GetPrecisePositionAtTime(time)) < 1e-5f);
    }

    [Fact]
    public void DamageAndHealingAreClamped()
    {
        var defines = new DefineModule();
        defines.SetAttrs([
            new object?[] { 1, 2, "health", false, true, 0 },
            new object?[] { 2, 2, "allHealth", false, true, 0 },
        ]);
        // A unit built without these definitions has no health attribute to change, so the result
        // is 0.
        Assert.Equal(0, new Unit { BattleProp = new() { Health = 20 } }.ApplyHealthChange(5, true));
        var unit = new Unit(defines)
        {
            BattleProp = new() { Health = 20, AllHealth = 100 },
        };
        unit.BattleBefore();
        // The calls run from left to right on one unit, and each returns the amount applied.
        // Damage of 30 takes the 20 left, -5 does nothing, then healing adds 30 and only 70 more
        // up to 100.
        Assert.Equal(
            (20, 0, 30, 70),
            (
                unit.ApplyHealthChange(30, true),
                unit.ApplyHealthChange(-5, true),
                unit.ApplyHealthChange(30, false),
                unit.ApplyHealthChange(90, false)
            )
        );
        // The changes go to the attribute. The record keeps its 20.
        Assert.Equal((20, 100), (unit.BattleProp.Health, unit.AbilityProp.AttrAbility["health"]));
    }

    [Fact]
    public void FixedPointVectorsRoundDeterministically()
    {
        // Halves go to the even neighbour: 62.5 becomes 62 and 187.5 becomes 188.
        Assert.Equal(
            (new Fix2(62, 188), new Fix2(-62, 0)),
            (Fix2.FromFloat(0.0625f, 0.1875f), Fix2.FromFloat(-0.0625f, 0))
        );
        // The product -499.5 becomes -499, unlike the conversion above, which would give -500.
        // Dividing by zero yields the zero vector instead of an exception.
        Assert.Equal((new Fix2(-499, 2), Fix2.Zero), (Fix2.Mul(new(-1500, 7), 333), Fix2.Div(new(5, 5), 0)));
        Assert.Equal(
            (new Fix2(600, 800), Fix2.Zero, 25000L),
            (new Fix2(3000, 4000).Normalize(), Fix2.Zero.Normalize(), new Fix2(3000, 4000).SqrMagnitude())
        );
        Assert.Equal("(1.50,-0.25)", $"{new Fix2(1500, -250)}");
    }
}
