namespace Hexmarch.Tests;

using System.Collections;
using System.Numerics;
using Kiv;

public class BlockWindowTests
{
    [Fact]
    public void AMoveReportsAddedBlocksBeforeRemovedOnes()
    {
        var window = new BlockSyncManager();
        window.Init(6, 3);
        var heard = Listen(window);

        window.UpdateCenter(new(10, 0, 10));
        Assert.Equal(
            [
                "before (2, 2)",
                "+(2, 2)",
                "+(2, 4)",
                "+(2, 0)",
                "+(0, 2)",
                "+(4, 2)",
                "+(0, 4)",
                "+(0, 0)",
                "+(4, 4)",
                "+(4, 0)",
                "after (2, 2)",
            ],
            heard()
        );
        window.UpdateCenter(new(15, 0, 10));
        Assert.Equal(["keep (2, 2)"], heard());
        window.UpdateCenter(new(22, 0, 10));
        Assert.Equal(
            ["before (4, 2)", "+(6, 2)", "+(6, 4)", "+(6, 0)", "-(0, 2)", "-(0, 4)", "-(0, 0)", "after (4, 2)"],
            heard()
        );

        window.Update(0, 0);
        Assert.Equal(11, heard().Count(line => line[0] is '-' or 'b' or 'a'));
        window.UpdateCenter(new(90, 0, 10));
        Assert.Empty(heard());
        Assert.Empty(window.currentSet);
    }

    [Fact]
    public void TheSmallWindowFollowsTheNearestQuarter()
    {
        var window = new BlockSyncManager();
        window.Init(6, 3);
        var heard = Listen(window);
        window.UpdateSimple(new(10, 0, 10));
        Assert.Equal(["before (2, 2)", "+(2, 2)", "+(0, 2)", "+(2, 0)", "+(0, 0)", "after (2, 2)"], heard());
        window.UpdateSimple(new(14, 0, 14));
        Assert.Equal(["keep (2, 2)"], heard());
        window.UpdateSimple(new(16, 0, 16));
        Assert.Equal(
            ["before (2, 2)", "+(4, 2)", "+(2, 4)", "+(4, 4)", "-(0, 2)", "-(2, 0)", "-(0, 0)", "after (2, 2)"],
            heard()
        );
    }

    /// <summary>
    /// The ground is painted and wiped as the notices say: exactly the 3 by 3 blocks must stay painted.
    /// </summary>
    [Fact]
    public void AMovingWindowLeavesExactlyItsOwnBlocksLoaded()
    {
        var window = new BlockSyncManager();
        window.Init(6, 6, 3, 3);
        var loaded = new HashSet<(int, int)>();
        window.OnAddBlockEvent += block => Paint(block, cell => Assert.True(loaded.Add(cell)));
        window.OnRemoveBlockEvent += block => Paint(block, cell => Assert.True(loaded.Remove(cell)));

        var random = new SeededRandom(5);
        var position = Vector3.Zero;
        for (var step = 0; step < 1500; step++)
        {
            position += new Vector3(random.Next(-9, 10), 0, random.Next(-9, 10));
            if (step % 40 == 17)
                position = new(random.Next(-90, 90), 0, random.Next(-90, 90));
            if (step % 25 == 3)
            {
                var (x, z) = (2 * random.Next(1, 8), 2 * random.Next(1, 8));
                if (step % 100 == 53)
                    window.Update(0, 0); // off and on again
                window.Update(x, z, x / 2, z / 2);
            }
            window.UpdateCenter(position);

            Assert.Equal(9, window.currentSet.Distinct().Count());
            Assert.Contains(window.center.Position, window.currentSet);
            Assert.True(window.center.Contain(position, 3));
            var own = new HashSet<(int, int)>();
            foreach (var place in window.currentSet)
            {
                var block = window.center;
                block.UpdatePosition(place);
                Paint(block, cell => own.Add(cell));
            }
            Assert.True(own.SetEquals(loaded), $"step {step}");
        }
    }

    [Fact]
    public void AListenersRequestIsDeferredToTheEndOfTheMove()
    {
        var window = new BlockSyncManager();
        window.Init(6, 3);
        var heard = Listen(window);
        window.OnUpdateBeforeEvent += block =>
        {
            if (window.Gap.X == 6)
                window.Update(12, 6);
        };
        window.UpdateCenter(new(10, 0, 10));
        var lines = heard();
        Assert.Equal(2, lines.Count(line => line.StartsWith("before", StringComparison.Ordinal)));
        Assert.True(lines.IndexOf("after (2, 2)") > lines.IndexOf("+(4, 0)"));
        Assert.Equal(new Vector3Int(24, 0, 24), window.center.Center);
    }

    [Fact]
    public void TheCoroutineWindowWaitsForItsListeners()
    {
        var window = new BlockManager();
        window.Init(6, 3);
        var loaded = 0;
        var kept = 0;
        window.OnAddBlockEvent += _ => Load();
        window.OnKeepEvent += _ => Keep();
        var routines = new Routines(new GameClock());
        var update = routines.Start(window.UpdateCenter(new(10, 0, 10)));
        for (var frame = 1; frame <= 9; frame++)
        {
            Assert.Equal(frame - 1, loaded);
            Assert.False(update.IsOver);
            routines.Clock.Advance(0.02f);
            routines.Step();
        }
        Assert.True(update.IsOver);
        Assert.Equal((9, 9, 1), (loaded, window.currentSet.Count, kept));

        IEnumerator? Keep()
        {
            kept++;
            return null;
        }

        IEnumerator Load()
        {
            yield return null;
            loaded++;
        }
    }

    [Theory]
    [InlineData(1, 1, 0)]
    [InlineData(5, 5, 8)]
    [InlineData(-1, -1, 8)]
    [InlineData(1, -1, 6)]
    [InlineData(7, 1, 0)]
    [InlineData(2, 1, 0)]
    public void OddPositionsFormAPatternOfNine(int x, int y, int index) =>
        Assert.Equal(index, BlockTools.PositionIndex(new(x, y)));

    [Fact]
    public void PositionsFindTheirBlocks()
    {
        var window = new BlockSyncManager();
        window.Init(6, 3);
        Assert.Equal(
            [2, 0, 2, -2],
            new[] { 3.6f, 3, 15, -3.6f }.Select(x => window.Center(new Vector3(x, 0, 0)).Position.X)
        );
        Assert.Equal([-3, 1, 3], new[] { -12, 5, 12 }.Select(x => window.Center(new Vector2Int(x, 0)).Position.X));
        Assert.Equal(new Vector2Int(-1, 3), window.Location(-1, 2).Position);
    }

    private static void Paint(Block block, Action<(int, int)> cell)
    {
        var ground = block.ToRectInt();
        for (var x = ground.Left; x < ground.Right; x++)
        {
            for (var z = ground.Top; z < ground.Bottom; z++)
                cell((x, z));
        }
    }

    private static Func<List<string>> Listen(BlockSyncManager window)
    {
        var lines = new List<string>();
        window.OnKeepEvent += block => lines.Add($"keep {block.Position}");
        window.OnUpdateBeforeEvent += block => lines.Add($"before {block.Position}");
        window.OnAddBlockEvent += block => lines.Add($"+{block.Position}");
        window.OnRemoveBlockEvent += block => lines.Add($"-{block.Position}");
        window.OnUpdateAfterEvent += block => lines.Add($"after {block.Position}");
        return () =>
        {
            var heard = lines.ToList();
            lines.Clear();
            return heard;
        };
    }
}
