namespace Hexmarch.Tests;

using global::Core;
using global::Game;
using global::Game.Basics;

public class OwnPlayerTests
{
    /// <summary>Badges of the levels 1, 2 and 3.</summary>
    private static readonly int[] Walls = [1, 2, 3];
    private readonly Match _match = new(content: true);
    private readonly GamePlayerModule _own;
    private readonly GamePlayer _anna;

    public OwnPlayerTests()
    {
        _own = _match.Core.GetModule<GamePlayerModule>()!;
        _anna = _match.Side(1);
        _own.SetPlayer(_anna);
    }

    [Fact]
    public void TheShopGetsBetterWithGold()
    {
        _match.Board.UseList = Walls;
        object?[] Shop(int level)
        {
            _anna.shopLevel = level;
            return _own.RefreshShop();
        }
        Assert.All((object?[])Shop(0)[0]!, offer => Assert.Equal(1, ((object?[])offer!)[0]));
        Assert.Equal([1, 1, 4, 100, 0, 0], Shop(0)[1..]);
        Assert.Equal([5, 1, 0, 40, 40, 20], Shop(4)[1..]);
        _match.Board.UseList = [3];
        Assert.Empty((object?[])Shop(0)[0]!);
    }

    [Fact]
    public void CardsAreDrawnUntilThereAreNoOthers()
    {
        _anna.account.cardMap[4] = 6;
        int[] Choose(int[] all, params int[]? shown)
        {
            _match.Board.CardList = all;
            var offer = _own.GetLevelUpCard(shown);
            Assert.Equal(1, offer[1]);
            return [.. ((int[])offer[0]!).Order()];
        }
        Assert.Equal([5], Choose([1, 2, 3, 4, 5], 1, 2, 3));
        Assert.Equal([1, 2, 3], Choose([1, 2, 3, 4], 1, 2, 3));
        Assert.Equal([7], Choose([7, 7, 7, 4]));
        // A percent roll never reaches the last card of a long list.
        Assert.Empty(Choose([.. Enumerable.Repeat(4, 70), 9]));

        _match.Board.CardList = [1, 2, 3, 4, 5];
        Assert.Equal(_own.GetAiLevelUpCard(_anna, new(3)), _own.GetAiLevelUpCard(_anna, new(3)));
    }

    [Fact]
    public void ChangesOfTheLocalSideNotifyTheUi()
    {
        var heard = new List<object?[]>();
        _own.RegisterChangeMessage(heard.Add);
        _own.RegisterChangeInfo(heard.Add);
        _anna.AddGold(0, default);
        Assert.Equal(["gold", "0", Array.Empty<byte>()], heard[1]);
        _anna.AddGold(12, new(3, 4));
        Assert.Equal(["gold", "+12", SerializeByte.Int2Byte(3, 4)], heard[3]);
        Assert.Equal(12, heard[2][8]);
        _own.SetPlayer(_match.Side(2));
        _anna.AddGold(1, default);
        Assert.Equal(4, heard.Count);

        _own.SetPlayer(_anna);
        var yard = _match.Build(2, 2, "machine", _anna);
        var target = _match.Build(6, 2, "house");
        Assert.Equal("不支持水路", Assert.Single(_own.GetBuildListByType(1, "6,2"))[9]);
        _match.Road(yard, target);
        Assert.Equal(
            ("", 4f),
            (
                Assert.Single(_own.GetBuildListByType(1, "6,2"))[9],
                ((object?[])_own.GetBuildListByType(1, "6,2")[0][^1]!)[2]
            )
        );
        Assert.Empty(_own.GetBuildListByType(1, "2,2"));
    }
}
